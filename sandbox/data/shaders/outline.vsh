attribute vec4 a_position;
attribute vec4 a_color;
attribute vec2 a_texCoord;
uniform mat4 u_projection;
varying vec2 v_place;
varying vec4 v_color;

void main() {
    gl_Position = u_projection * a_position;
    v_place = a_texCoord;
    v_color = a_color;
}
