// Vertices of the interface, in pixels from the bottom left.
layout(location = 0) in vec2 at;
layout(location = 1) in vec2 texturePoint;
layout(location = 2) in vec4 colour;
layout(location = 3) in vec4 clip;
layout(location = 4) in vec2 share;
layout(location = 5) in float turned;
uniform vec4 screen;                                   // width, height; 1: the texture's colours are multiplied by alpha; vertical scale of the texture
noperspective out vec2 uv;
noperspective out vec4 tint;
#ifndef PLAIN
noperspective out vec2 element;
flat out vec4 mask;
flat out float smoothed;
#endif
void main() {
  uv = texturePoint * vec2(1, screen.w), tint = colour;
#ifndef PLAIN
  element = share, mask = clip, smoothed = turned;
#endif
  gl_Position = vec4(at / screen.xy * 2 - 1, 0, 1);
}
