/*
 * Writes shaders to files, compiles them, sets them on sprites of one pixel and reads the colour
 * each sprite gets. A shader is registered under a name and found by it, and several sprites share
 * it while each keeps its own values. Shaders that are there without being added are tried by name
 * too, and sources that can't be used have to give null.
 */
#include "engine/shader.h"

#include "engine/files.h"
#include "engine/sprite.h"
#include "support/pictures.h"
#include "support/temporary_folder.h"

using namespace engine;
using testing::ElementsAre;

TEST(Shader, OfAFileColoursEachNodeByItsOwnValues) {
    Stage stage(8, 8);
    TemporaryFolder folder;
    Files& files = Files::getInstance();
    files.write(folder.path() + "mix.vsh", R"(
        attribute vec4 a_position;
        attribute vec2 a_texCoord;
        uniform mat4 u_projection;
        varying vec2 v_texCoord;
        void main() { gl_Position = u_projection * a_position; v_texCoord = a_texCoord; })");
    files.write(folder.path() + "mix.fsh", R"(
        precision mediump float;
        uniform sampler2D u_texture;
        uniform mat3 u_channels;
        uniform vec2 u_more;
        varying vec2 v_texCoord;
        void main() {
            vec4 color = texture2D(u_texture, v_texCoord);
            gl_FragColor = vec4(u_channels * color.rgb + vec3(0.0, u_more), 1.0);
        })");
    Ref<Shader> mix = Shader::createFromFiles(folder.path() + "mix.vsh", folder.path() + "mix.fsh");
    ASSERT_NE(mix, nullptr);
    Shader::add("mix", mix);

    std::vector<Ref<Sprite>> sprites;
    for (int i = 0; i < 4; ++i) {
        sprites.push_back(Sprite::create(textureOf({"r"})));
        sprites[i]->setPosition(i + 0.5f, 0.5f);
        stage.scene->addChild(sprites[i]);
    }
    for (int i : {0, 1, 2}) sprites[i]->setShader(Shader::find("mix"));
    // The nine numbers are columns, and the first, 0 1 0, says what red becomes: green. u_more
    // adds 1 to blue, so sprite 0 is cyan, while sprite 1 goes without it and is green.
    sprites[0]->setShaderValue("u_channels", {0, 1, 0, 0, 0, 0, 0, 0, 0});
    sprites[0]->setShaderValue("u_more", {0, 1});
    sprites[1]->setShaderValue("u_channels", {0, 1, 0, 0, 0, 0, 0, 0, 0});
    sprites[1]->setShaderValue("unknown", {1});
    stage.frame();
    EXPECT_THAT(shown(stage, 0, 0, 4, 1), ElementsAre("cg.r"));  // what a node didn't set is 0 for it
    sprites[1]->setShaderValue("u_channels", {1, 1, 0, 0, 0, 0, 0, 0, 0});
    // Without a shader of its own the sprite is drawn in the usual way again, red as its texture.
    sprites[0]->setShader(nullptr);
    stage.frame();
    EXPECT_THAT(shown(stage, 0, 0, 4, 1), ElementsAre("ry.r"));

    sprites[0]->setShader(Shader::find("ShaderUIGrayScale"));
    sprites[1]->setShader(Shader::find("ShaderPositionTextureColor_noMVP"));
    sprites[2]->setShader(Shader::find("PositionColorAlphaTest"));
    sprites[2]->setShaderValue("u_alphaThreshold", {0.5f});
    // An opacity of 100 of 255 is 0.39, below the threshold of 0.5, so nothing of this sprite
    // shows.
    sprites[2]->setOpacity(100);
    stage.frame();
    EXPECT_EQ(stage.pixel(0, 0), Color4(76, 76, 76, 255));
    EXPECT_THAT(shown(stage, 1, 0, 3, 1), ElementsAre("r.r"));
    EXPECT_EQ(Shader::find("none"), nullptr);

    files.write(folder.path() + "broken.fsh", "void main() { nothing }");
    for (const char* name : {"broken.fsh", "missing.fsh"}) {
        testing::internal::CaptureStderr();
        // A source that doesn't compile and a file that isn't there end alike, with null and a
        // message. Reading the captured text also ends the capture, so each pass starts its own.
        EXPECT_EQ(Shader::createFromFiles(folder.path() + "mix.vsh", folder.path() + name), nullptr);
        EXPECT_NE(testing::internal::GetCapturedStderr(), "");
    }
}
