precision mediump float;
uniform sampler2D u_texture;
uniform float u_brightness;
varying highp vec2 v_place;
varying vec4 v_color;

void main() {
    vec4 color = texture2D(u_texture, v_place) * v_color;
    gl_FragColor = vec4(min(color.rgb + u_brightness * color.a, color.a), color.a);
}
