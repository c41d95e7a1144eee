precision mediump float;
uniform sampler2D u_texture;
uniform float outlineSize;
uniform vec3 outlineColor;
uniform vec2 textureSize;
uniform vec3 foregroundColor;
varying highp vec2 v_place;
varying vec4 v_color;

void main() {
    vec4 color = texture2D(u_texture, v_place) * v_color;
    vec2 pixel = outlineSize / textureSize;
    float around = 0.0;
    for (int i = 0; i < 8; ++i) {
        float angle = float(i) * 0.785;
        around = max(around, texture2D(u_texture, v_place + pixel * vec2(cos(angle), sin(angle))).a);
    }
    gl_FragColor = vec4(color.rgb * foregroundColor, color.a) + vec4(outlineColor, 1.0) * around * (1.0 - color.a);
}
