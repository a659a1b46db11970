#shader "Interface/Grey"
#vertex interface.vert
#blend over
#include interface.glsl
void main() {
  vec4 c = Tinted(Texel());
  Finish(vec4(vec3(dot(c.rgb, vec3(0.299, 0.587, 0.114))) * 0.75, c.a) * Visible());
}
