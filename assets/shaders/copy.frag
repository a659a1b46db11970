#shader "Copy"
#vertex copy.vert
noperspective in vec2 uv;
out vec4 result;
uniform sampler2D _MainTex;
void main() { result = texture(_MainTex, uv); }
