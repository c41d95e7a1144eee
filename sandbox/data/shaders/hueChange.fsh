precision mediump float;
uniform sampler2D u_texture;
uniform mat3 u_hue;  // carries the light and the opacity, too
uniform float u_alpha;
varying highp vec2 v_place;
varying vec3 v_tint;

void main() {
    vec4 color = texture2D(u_texture, v_place);
    gl_FragColor = vec4(clamp(u_hue * color.rgb * v_tint, 0.0, 1.0), color.a * u_alpha);
}
