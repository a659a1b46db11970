#shader "Interface/Add"
#vertex interface.vert
#blend over
#include interface.glsl
void main() { Finish(vec4(Tinted(Texel()).rgb, 0) * Visible()); }
