// A picture that floats in the air and glows.
#shader "Sign"
#blend over
#include frame.glsl
in vec2 uv;
out vec4 result;
uniform sampler2D _MainTex;
uniform vec4 _Color = vec4(1);

void main() {
  vec4 seen = texture(_MainTex, uv);
  result = vec4(pow(seen.rgb, vec3(1.8)) * _Color.rgb, 1.0) * (seen.a * _Color.a);
}
