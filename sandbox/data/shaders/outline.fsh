precision mediump float;
uniform sampler2D u_texture;
uniform vec2 my_size;  // of the texture, in pixels
varying highp vec2 v_place;
varying vec4 v_color;

// A bright edge one pixel wide where the picture ends.
void main() {
    vec4 color = texture2D(u_texture, v_place) * v_color;
    vec2 pixel = 1.0 / my_size;
    float around = texture2D(u_texture, v_place + vec2(pixel.x, 0.0)).a +
                   texture2D(u_texture, v_place - vec2(pixel.x, 0.0)).a +
                   texture2D(u_texture, v_place + vec2(0.0, pixel.y)).a +
                   texture2D(u_texture, v_place - vec2(0.0, pixel.y)).a;
    gl_FragColor = mix(color, vec4(1.0, 0.9, 0.4, 1.0), (1.0 - color.a) * min(around, 1.0));
}
