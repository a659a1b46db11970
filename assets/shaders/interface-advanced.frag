#shader "Kovra/UI/Default - Advanced"
#vertex interface.vert
#blend over
#keywords BURN HSV
#include interface.glsl
uniform vec4 _BurnColor = vec4(1);
uniform float _BurnStrength = 0;
uniform vec4 _HSV = vec4(1);                           // rotation of the hue in turns; factors for saturation and value

vec3 Shifted(vec3 c) {                                 // rotates the hue around the grey axis
  float angle = _HSV.x * 6.28318531;
  const vec3 grey = vec3(0.57735027);
  c = c * cos(angle) + cross(grey, c) * sin(angle) + grey * dot(grey, c) * (1 - cos(angle));
  return mix(vec3(dot(c, vec3(0.299, 0.587, 0.114))), c, _HSV.y) * _HSV.z;
}

void main() {
  vec4 c = Tinted(Texel());
#ifdef HSV
  c.rgb = clamp(Shifted(c.rgb), 0, c.a);
#endif
#ifdef BURN
  c.rgb = mix(c.rgb, _BurnColor.rgb * c.a, _BurnStrength);
#endif
  Finish(c * Visible());
}
