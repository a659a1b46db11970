// Keeps only some colour channels.
#shader "ChromaScreen"
#vertex screen.vert
#keywords ENABLE_RED_CHANNEL ENABLE_GREEN_CHANNEL ENABLE_BLUE_CHANNEL
in vec2 screen;
out vec4 result;
uniform sampler2D _MainTex;

void main() {
  result = texture(_MainTex, screen * 0.5 + 0.5);
#ifndef ENABLE_RED_CHANNEL
  result.r = 0.0;
#endif
#ifndef ENABLE_GREEN_CHANNEL
  result.g = 0.0;
#endif
#ifndef ENABLE_BLUE_CHANNEL
  result.b = 0.0;
#endif
}
