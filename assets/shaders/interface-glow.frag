#shader "Interface/Glow"
#vertex interface.vert
#blend over
#include interface.glsl
uniform float _Glow = 0;                               // light added in the shape of the picture
void main() {
  float a = Texel().a * tint.a * Visible() * _Glow;
  Finish(vec4(vec3(a), a * 0.4));
}
