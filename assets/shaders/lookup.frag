// Replaces colours by a table: red is x, green is y, blue is z.
#shader "Hidden/Ostrel/Postprocess/FastLut"
#vertex screen.vert
#keywords HIGH_COLOR_RANGE
in vec2 screen;
out vec4 result;
uniform sampler2D _MainTex;
uniform sampler3D _LUTTex;

void main() {
  vec4 c = texture(_MainTex, screen * 0.5 + 0.5);
#ifdef HIGH_COLOR_RANGE
  c.rgb = clamp(c.rgb, 0.0, 1.0);
#endif
  vec3 size = vec3(textureSize(_LUTTex, 0));
  result = vec4(texture(_LUTTex, (c.rgb * (size - 1.0) + 0.5) / size).rgb, c.a);
}
