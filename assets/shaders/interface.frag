#shader "Interface"
#vertex interface.vert
#blend over
#keywords PLAIN
#include interface.glsl
void main() { Finish(Tinted(Texel()) * Visible()); }
