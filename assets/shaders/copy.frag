#shader "Copy"
#vertex screen.vert
in vec2 screen;
out vec4 result;
uniform sampler2D _MainTex;
void main() { result = texture(_MainTex, screen * 0.5 + 0.5); }
