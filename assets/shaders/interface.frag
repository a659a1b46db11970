#shader Interface
#vertex interface.vert
#blend over
#include interface.glsl
void main() { Finish(Tinted(Texel()) * Visible()); }
