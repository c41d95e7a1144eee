attribute vec4 a_position;
attribute vec4 a_color;
attribute vec2 a_texCoord;
uniform mat4 u_projection;
varying vec2 v_place;
varying vec3 v_tint;

void main() {
    gl_Position = u_projection * a_position;
    v_place = a_texCoord;
    v_tint = a_color.rgb / max(a_color.a, 0.004);
}
