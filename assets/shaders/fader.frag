// Lays one colour over the picture.
#shader "Kovra/Camera Fader"
#vertex screen.vert
in vec2 screen;
out vec4 result;
uniform sampler2D _MainTex;
uniform vec4 _Color;
void main() {
  vec4 seen = texture(_MainTex, screen * 0.5 + 0.5);
  result = vec4(mix(seen.rgb, _Color.rgb, _Color.a), max(seen.a, _Color.a));
}
