// From the launch to the server list and the login screen, as players see it.
#include "app/logo_scene.h"
#include "app/new_package.h"
#include "app/play_video.h"
#include "app/update_scene.h"
#include "base/codecs.h"
#include "base/deployment.h"
#include "base/md5.h"
#include "base/settings.h"
#include "config/game_config.h"
#include "engine/java.h"
#include "engine/web_view.h"
#include "login/screens.h"
#include "sandbox/web.h"
#include "support/client_program.h"
#include "support/java_machine.h"
#include "widgets/pictures/atlas_picture.h"

using testing::Contains;
using testing::HasSubstr;
using testing::Not;

namespace {

// Launches the client against a package folder and a web server made for each test, and follows it
// over logo, film and update to the list of servers. install() and the first answers of the web
// come before the launch. comesTo() runs frames until a scene of a class or a named widget is
// there. A later start is played in the same process: gameConfig is destroyed and the logo scene
// put in again, so what one start hands to the next lies in files, the kept answer in
// CliOServerList.json and the update in upd/.
class Start : public testing::Test {
protected:
    Start() {
        for (const auto& entry : std::filesystem::directory_iterator(sourceFolder() + "/sandbox/data"))
            std::filesystem::create_symlink(entry.path(), package.path() + entry.path().filename().string());
        engine::Files::getInstance().setPackagedPath(package.path());
    }
    // The 7 turns up again in the path of a new client: the address ending in /apk/app.apk is
    // fetched as /apk/7/app.apk.
    static std::string config(const std::string& agentAddress) {
        return "<config><url>" + agentAddress + "</url><promoter>7</promoter></config>";
    }
    // With the sandbox's data and another "config.xml".
    void install(const std::string& agentAddress) {
        engine::Files::getInstance().write(package.path() + "config.xml", config(agentAddress));
    }
    void start(bool agreed, const std::string& agentAddress) {
        install(agentAddress);
        // Stored before the launch, which depends on it: 0 brings up the agreements, 1 passes them
        // over.
        ClientCfg::getInstance().setInt("general", "AllowAgreement_1", agreed);
        program.start();
    }
    void start(bool agreed = true) { start(agreed, web.url("/agent")); }

    // As if it had been started before.
    void wasStarted(const std::string& agentAddress, const std::string& lastAnswer) {
        install(agentAddress);
        // Comes after install(), so this package counts as known and the launch doesn't drop the
        // answer written next as that of a former package.
        update::followNewPackage();
        program.write("CliOServerList.json", lastAnswer);
    }

    // A company that answers at a path of its name, and to whom the next start leads.
    void found(const std::string& company) {
        web.answer("/" + company + "\n text {\"config\": {\"agentid\": \"" + company +
                   "\", \"officialurl\": \"{web}/update/\"}, \"zone\": []}");
    }
    std::string companyAtNextStart() {
        // Forgets the configuration in memory, so the company must be found again from the files
        // and the web. The frame puts the logo in the place of a film that may still run, which
        // comesTo would otherwise take for the new one.
        gameConfig::destroyInstance();
        program.loop.replaceScene(LogoScene::createScene());
        program.frame();
        return comesTo<PlayVideo>() ? gameConfig::getInstance()->logger.agentid : "nobody";
    }

    template <class Scene>
    bool comesTo() {
        return program.until([&] { return dynamic_cast<Scene*>(program.loop.getRunningScene()); });
    }
    bool comesTo(const std::string& nameOrText) {
        return program.until([&] { return isSeen(nameOrText); });
    }
    // On the screen: the frames that wait stand far outside.
    bool isSeen(const std::string& nameOrText) {
        engine::Node* node = program.find(nameOrText);
        return node && node->toWorld({0, 0}).x > -100;
    }
    // At a place of a frame.
    void tap(const std::string& frame, float x, float y) {
        ASSERT_TRUE(isSeen(frame));
        const engine::Vec2 place = program.find(frame)->toWorld({x, y});
        engine::Input::getInstance().touchBegan(1, place);
        engine::Input::getInstance().touchEnded(1, place);
        program.frame();
    }
    void refuse(const std::string& frame) { tap(frame, 160, 45); }
    void agree(const std::string& frame) { tap(frame, 460, 45); }

    // Members are destroyed from the last to the first: the program ends while its web server and
    // the folders are still there.
    TemporaryFolder host, package;
    sandbox::Web web{sourceFolder() + "/sandbox/web"};
    ClientProgram program;
};

}  // namespace

TEST_F(Start, TheFirstRunLeadsThroughTheAgreementsToTheServerList) {
    start(false);
    ASSERT_TRUE(comesTo("leaderFrame"));
    program.screenshot("start-1-welcome");

    const engine::Vec2 text(30, 105);  // where the summary begins in its frame
    // Two links lie within the summary, hit at (50, 145) and (340, 175) of the frame: the first
    // opens the agreement, the second the privacy page. A tap at (485, 425) closes either.
    tap("leaderFrame", text.x + 20, text.y + 40);
    EXPECT_TRUE(isSeen("agreementFrame"));
    EXPECT_FALSE(isSeen("leaderFrame"));
    program.pass(0.5f);
    program.screenshot("start-2-agreement");
    tap("agreementFrame", 485, 425);
    tap("leaderFrame", text.x + 310, text.y + 70);
    auto* page = dynamic_cast<engine::WebView*>(program.find("webView"));
    EXPECT_TRUE(page && program.until([&] { return page->getText().find("隐私政策") != std::string::npos; }));
    EXPECT_TRUE(isSeen("webView"));
    program.screenshot("start-3-privacy");
    tap("agreementFrame", 485, 425);

    agree("leaderFrame");
    program.screenshot("start-4-permissions");
    agree("powerFrame");
    EXPECT_EQ(ClientCfg::getInstance().getInt("general", "AllowAgreement_1", 0), 1);
    EXPECT_EQ(ClientCfg::getInstance().getInt("general", "AllowPower", 0), 1);
    program.screenshot("start-5-logo");

    ASSERT_TRUE(comesTo<PlayVideo>());
    // The condition never holds, so this just runs frames for half a second, long enough for a
    // picture of the film.
    program.until([] { return false; }, 0.5);
    program.screenshot("start-6-film");
    program.pass(3);
    ASSERT_TRUE(comesTo<UpdateScene>());
    ASSERT_TRUE(comesTo("SceneServerList"));
    program.screenshot("start-7-server-list");
    EXPECT_EQ(gameConfig::getInstance()->getZoneItem("sandbox")->groups[0].servers[0].ip, "127.0.0.1");
    EXPECT_TRUE(engine::Files::getInstance().exists("upd/picinfo.txt"));
}

TEST_F(Start, ALaterRunUpdatesAndComesToTheLoginScreen) {
    // Slowed answers keep both updates on the screen until their pictures are taken.
    web.answer("/update/picinfo.txt\n slow 2000\n/servers/donghai/LOText_3.png\n slow 2000");
    // Remains of a client fetched earlier; they have to be gone by the time of the film.
    for (const char* package : {"app.apk", "older.apk.tmp", "older.apk.version"}) program.write(package, "x");
    start();
    program.screenshot("later-1-logo");
    ASSERT_TRUE(comesTo<PlayVideo>());
    EXPECT_THAT(engine::Files::getInstance().list(program.writableFolder()),
                Not(Contains(HasSubstr(".apk"))));
    program.tap("");  // anywhere
    ASSERT_TRUE(comesTo<UpdateScene>());
    ASSERT_TRUE(comesTo("正在更新游戏必备资源，请稍等"));
    // Waits for the progress to leave 0%, at most a second; the result isn't checked, since it
    // serves the picture.
    program.until([&] { return !program.isShown("0%"); }, 1);
    program.screenshot("later-2-update");
    ASSERT_TRUE(comesTo("SceneServerList"));

    login::updateServerFiles(gameConfig::getInstance()->getZoneItem("sandbox")->groups[0].servers[0].oemid);
    ASSERT_TRUE(comesTo("LOText_3.png"));
    program.until([&] { return program.isShown("50."); }, 0.3);
    program.screenshot("later-3-server-update");
    ASSERT_TRUE(comesTo("LoginUi"));
    program.screenshot("later-4-login");
}

// The first screens have loaded the atlas before the update brings another one; then the server has its own.
TEST_F(Start, UpdatedPicturesShowAtOnce) {
    auto publish = [this](const std::string& folder, const std::string& height) {
        std::string atlas =
            engine::Files::getInstance().readText(sourceFolder() + "/sandbox/data/rawImg/60004.plist");
        const std::string place = "{{853,1501},{24,24}}";
        // Gives one picture of the atlas another height, 24 becoming 7 or 8. Were the place not in
        // the atlas, find would return npos and replace would throw.
        atlas.replace(atlas.find(place), place.size(), "{{853,1501},{24," + height + "}}");
        // In web.answer a line break ends an answer's text, so the atlas goes out as one line. The
        // md5 is made afterwards, from what is really sent.
        std::erase(atlas, '\n');
        web.answer(folder + "rawImg/60004.plist\n text " + atlas + "\n" + folder +
                   "flist.txt\n text {\"files\": [{\"file\": \"rawImg/60004.plist\", \"md5\": \"" +
                   c_md5_creator().make(atlas.c_str()) + "\"}]}");
    };
    auto height = [] { return AtlasPicture::find("6000400001")->getRect().size.height; };
    publish("/update/", "7");
    publish("/servers/donghai/", "8");
    start();
    ASSERT_TRUE(comesTo<PlayVideo>());
    EXPECT_EQ(height(), 24);
    program.tap("");
    ASSERT_TRUE(comesTo("SceneServerList"));
    EXPECT_EQ(height(), 7);
    program.screenshot("updated-pictures");

    login::updateServerFiles("donghai");
    ASSERT_TRUE(comesTo("LoginUi"));
    EXPECT_EQ(height(), 8);
    // This server has no atlas of its own, so the height goes back from 8 to the 7 of the general
    // update.
    login::updateServerFiles("another");
    ASSERT_TRUE(comesTo<UpdateScene>());
    EXPECT_EQ(height(), 7);
}

TEST_F(Start, WhoRefusesTheAgreementLeavesAndIsAskedAgain) {
    start(false);
    ASSERT_TRUE(comesTo("leaderFrame"));
    refuse("leaderFrame");
    EXPECT_TRUE(program.loop.hasEnded());
    // Still 0, so the next start asks again.
    EXPECT_EQ(ClientCfg::getInstance().getInt("general", "AllowAgreement_1", 0), 0);
}

TEST_F(Start, WithoutTheWebTheLastServersCount) {
    // Nothing answers at the package's address, so the kept answer decides. It names /late/ for
    // the update, where nothing is to be had yet either.
    wasStarted("http://127.0.0.1:9/agent",
               R"({"config": {"agentid": "old", "officialurl": ")" + web.url("/late/") +
                   R"("}, "zone": [{"name": "one", "server": {"name": "first"}}]})");
    start(true, "http://127.0.0.1:9/agent");
    ASSERT_TRUE(comesTo<PlayVideo>());
    EXPECT_EQ(gameConfig::getInstance()->getZoneItem("old")->groups[0].servers[0].name, "first");
    program.pass(3);
    ASSERT_TRUE(comesTo("flist.txt文件下载失败！"));
    program.until([] { return false; }, 0.7);  // the film begins
    program.screenshot("away-update-failed");

    web.answer("/late/\n folder update\n wait 0.1\n/late/flist.txt\n list update");
    EXPECT_TRUE(comesTo("正在更新游戏必备资源，请稍等"));
    EXPECT_TRUE(comesTo("SceneServerList"));
}

// The company has moved since the package was made, and an update has told its players.
TEST_F(Start, ABusyCompanyLosesNobodyToItsFormerHost) {
    found("former");
    found("present");
    start(true, web.url("/former"));
    ASSERT_TRUE(comesTo<PlayVideo>());
    program.write("upd/config.xml", config(web.url("/present")));
    EXPECT_EQ(companyAtNextStart(), "present");
    // The second trouble is a page with JSON inside, and must count as no answer, like the first.
    // The last answer of the present company then holds, and the package's address isn't turned
    // to.
    for (const std::string trouble :
         {"status 500", "text <html>{\"error\": \"Log in to this network\"}</html>"}) {
        web.answer("/present\n " + trouble);
        EXPECT_EQ(companyAtNextStart(), "present") << trouble;
    }
    program.write("upd/config.xml", "<config><promoter>8</promoter></config>");
    EXPECT_EQ(companyAtNextStart(), "former") << "an updated file without an address";
    program.write("upd/config.xml", config(web.url("/present")));
    // The present company still answers with the page, and now no earlier answer is kept. Then the
    // package's address is the last resort.
    engine::Files::getInstance().remove(program.writableFolder() + "CliOServerList.json");
    EXPECT_EQ(companyAtNextStart(), "former");
}

// What the former company has sent gives way, and comes again only when the new one lists it.
TEST_F(Start, ANewPackageLeadsToItsOwnServers) {
    const std::string updated = config(web.url("/former"));
    const std::string list =
        R"({"files": [{"file": "config.xml", "md5": ")" + c_md5_creator().make(updated.c_str()) + "\"}]}";
    // Leaves what an update by the former company would: its address, its key, a list whose md5
    // fits the file, and its last answer.
    const auto updateByFormer = [&] {
        program.write("upd/config.xml", updated);
        program.write("upd/deployment.ini", "agentReplyKey = former\n");
        program.write("upd/flist.txt", list);
        program.write("CliOServerList.json", R"({"config": {"agentid": "former"}, "zone": []})");
    };
    found("former");
    found("third");
    web.answer("/update/flist.txt\n text " + list + "\n/update/config.xml\n text " + updated);
    engine::Files::getInstance().write(package.path() + "deployment.ini", "agentReplyKey = second\n");
    // Enciphered with the key of the new package, not with the one left in upd/.
    std::ofstream(host.path() + "agent")
        << "rexo_xxtea_sign" << xxtea_encrypt(R"({"config": {"agentid": "second"}, "zone": []})", "second");
    sandbox::Web second(host.path(), "/agent\n file agent");

    updateByFormer();
    start(true, second.url("/agent"));
    ASSERT_TRUE(comesTo<PlayVideo>());
    EXPECT_EQ(gameConfig::getInstance()->logger.agentid, "second");

    // The old files are put back and yet another package installed. Its company is busy, and even
    // so the former one's kept answer must not be used: the player is told and can try again.
    updateByFormer();
    install(web.url("/third"));
    web.answer("/third\n status 503");
    gameConfig::destroyInstance();
    program.loop.replaceScene(LogoScene::createScene());
    ASSERT_TRUE(comesTo("无法获取服务器列表"));
    found("third");
    program.tap("重试");
    ASSERT_TRUE(comesTo<PlayVideo>());
    EXPECT_EQ(gameConfig::getInstance()->logger.agentid, "third");
    program.tap("");
    ASSERT_TRUE(comesTo("SceneServerList"));
    EXPECT_EQ(engine::Files::getInstance().readText("config.xml"), updated);
}

// The page of somebody else's network in its place.
TEST_F(Start, OnlyADocumentReplacesTheLastServers) {
    const std::string good = R"({"zone": []})";
    wasStarted(web.url("/agent"), good);
    // Braces within a page don't make it a document, so the kept file stays as it was.
    web.answer("/agent\n text <html>{\"error\": \"Log in to this network\"}</html>");
    start();
    ASSERT_TRUE(comesTo<PlayVideo>());
    EXPECT_EQ(engine::Files::getInstance().readText("CliOServerList.json"), good);
}

TEST_F(Start, TheServersMayBeNamedAtTheStart) {
    LogoScene::setAgentAddress(web.url("/agent"));
    // Nobody answers at the package's address, so the zone can come only from the one named before
    // the start.
    start(true, "http://127.0.0.1:1/nobody");
    EXPECT_TRUE(program.until([] { return gameConfig::getInstance()->getZoneItem("sandbox"); }));
}

TEST_F(Start, AnEncipheredDocumentIsKeptEnciphered) {
    const std::string document = R"({"config": {"agentid": "secret"}, "zone": [{"name": "hidden"}]})";
    std::ofstream(host.path() + "agent")
        << "rexo_xxtea_sign" << xxtea_encrypt(document, base::deployment().agentReplyKey);
    sandbox::Web secretWeb(host.path(), "/agent\n file agent");
    start(true, secretWeb.url("/agent"));
    ASSERT_TRUE(comesTo<PlayVideo>());
    const std::string kept = engine::Files::getInstance().readText("CliOServerList.json");
    // The kept file has a sign of its own and no longer that of the answer; the zone's name can't
    // be read in it.
    EXPECT_EQ(kept.substr(0, 5), "talvo");
    EXPECT_EQ(kept.find("hidden"), std::string::npos);

    // This start gets no document from the web, so it must open the file the last one wrote.
    gameConfig::destroyInstance();  // the next start, without the web
    secretWeb.answer("/agent\n status 500");
    program.loop.replaceScene(LogoScene::createScene());
    ASSERT_TRUE(program.until([] { return gameConfig::getInstance()->getZoneItem("secret"); }));
}

// An update has brought keys that open neither what is kept here nor what the company sends. The package's
// do.
TEST_F(Start, WrongKeysOfAnUpdateKeepNobodyOut) {
    const auto document = [](const std::string& company) {
        return R"({"config": {"agentid": ")" + company + R"("}, "zone": []})";
    };
    // The names tell the sources apart: "sent" comes by the web under the key reply, "kept" lies
    // in the file under the key cache.
    std::ofstream(host.path() + "agent") << "rexo_xxtea_sign" << xxtea_encrypt(document("sent"), "reply");
    sandbox::Web company(host.path(), "/agent\n status 500");
    engine::Files::getInstance().write(package.path() + "deployment.ini",
                                       "agentReplyKey = reply\nagentCacheKey = cache\n");
    wasStarted(company.url("/agent"), "talvo" + xxtea_encrypt(document("kept"), "cache"));
    program.write("upd/deployment.ini", "agentReplyKey = wrong\nagentCacheKey = wrong\n");
    start(true, company.url("/agent"));
    ASSERT_TRUE(comesTo<PlayVideo>());
    EXPECT_EQ(gameConfig::getInstance()->logger.agentid, "kept");
    // First the web's answer is read with the package's key and kept; then, with the web failing
    // again, the kept one must still open, so "sent" comes both times.
    for (const char* answer : {"file agent", "status 500"}) {
        company.answer(std::string("/agent\n ") + answer);
        EXPECT_EQ(companyAtNextStart(), "sent") << answer;
    }
}

// The package breaks off on its way and goes on from there; the system installs it.
TEST_F(Start, ANewerClientIsFetchedAndInstalled) {
    const char* activity = "org/client/AppActivity";
    engine::Java::setMachine(startJavaMachine(activity, R"(
        package org.client;
        public class AppActivity {
            static String installed = "";
            static String GetCurVersion() { return "2.0.5"; }
            static boolean isAppNewVersion(String installed, String offered) { return offered.equals("2.1.0"); }
            static void updateversion(String path) { installed += path; }
            static String getInstalled() { return installed; }
        })"));
    JNIEnv* environment = engine::Java::getEnvironment();
    // AllocObject makes the activity without running a constructor; the methods of this class are
    // static.
    engine::Java::setActivity(environment->AllocObject(environment->FindClass(activity)));

    // 2 and 99998 characters make 100000, the number in app.apk.version. 40000 of them lie in
    // app.apk.tmp, so 60000 are left to fetch.
    const std::string newer = "PK" + std::string(99998, 'p');
    program.write("app.apk.tmp", newer.substr(0, 40000));
    program.write("app.apk.version", "100000");
    web.answer(R"(/agent
  text {"config": {"version": "2.1.0", "needUpgrade": 1, "ClientDownUrl": "{web}/apk/app.apk"}, "zone": []}
/apk/7/app.apk
  text )" + newer +
               "\n  slow 100000\n  cut 30000");
    start();
    ASSERT_TRUE(comesTo("最新版本:2.1.0"));
    EXPECT_TRUE(isSeen("当前版本:2.0.5"));
    EXPECT_TRUE(comesTo("进度"));
    program.screenshot("newer-client");

    const engine::JavaMethod<std::string()> getInstalled(activity, "getInstalled");
    ASSERT_TRUE(program.until([&] {
        program.frame(10);  // the pause after the break
        return !getInstalled().empty();
    }));
    EXPECT_EQ(getInstalled(), program.writableFolder() + "app.apk");
    // Equal to the whole text: the part from before and the rest must join without a gap or an
    // overlap.
    EXPECT_EQ(engine::Files::getInstance().readText("app.apk"), newer);
    EXPECT_TRUE(isSeen("100%"));

    // A system may end the game when its player permits the installation. The next start asks for that again,
    // and fetches nothing: it would take minutes.
    web.answer("/apk/7/app.apk\n text " + newer + "\n slow 500");
    gameConfig::destroyInstance();
    program.loop.replaceScene(LogoScene::createScene());
    // updateversion appends the path, so two installations show as the path twice, and a third
    // would fail the comparison.
    const std::string twice = program.writableFolder() + "app.apk" + program.writableFolder() + "app.apk";
    EXPECT_TRUE(program.until([&] { return getInstalled() == twice; }));
}
