// A flash: blends the picture to a colour and back.
#shader "Kovra/Post Effects/Exposure"
#vertex screen.vert
in vec2 screen;
out vec4 result;
uniform sampler2D _MainTex;
uniform vec4 _Color;
uniform float _Blend;                   // 0: no flash
uniform float _Strength = 1;

void main() {
  vec4 c = texture(_MainTex, screen * 0.5 + 0.5);
  vec3 flash = c.rgb * (1.0 + _Strength * _Color.a) + _Color.rgb * _Strength;
  result = vec4(mix(c.rgb, clamp(flash, 0.0, 1.0), clamp(_Blend, 0.0, 1.0)), c.a);
}
