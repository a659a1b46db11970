// One triangle over the whole picture. It also works out how the colour scheme changes colours: each is mixed with its own
// brightness and a constant tone.
#include frame.glsl
uniform float _EngineGrade;
uniform float _FinalContrast = 0.5;     // 0.5: unchanged
uniform float _FinalSaturation = 0.5;
uniform vec4 _GlobalPostColor;
uniform float _GlobalPostColorStrength;
uniform float _GlobalPostContrast;
uniform float _GlobalPostLightness;
uniform float _GlobalExposure = 0;      // stops
uniform float _OLZblur;                 // up to 25 at 60 m/s
uniform float _Haste = 0.5;             // 0 at 40 m/s, 1 at 90 m/s
uniform float _BoostRush;               // 1 in a boost

out vec2 screen;                        // -1 to 1
flat out vec3 ownShare, greyShare, lift;
flat out vec3 edge;
flat out float exposure, rush, streaks;

void main() {
  screen = vec2(gl_VertexID == 1 ? 3 : -1, gl_VertexID == 2 ? 3 : -1);
  gl_Position = vec4(screen, 1.0, 1.0);
  exposure = exp2(_GlobalExposure);
  rush = min(smoothstep(0.5, 1.0, _OLZblur / 25.0) * mix(0.4, 1.35, _Haste) + 0.75 * _BoostRush, 1.35);
  streaks = rush * 0.42 * _BoostRush / exposure;
  edge = 0.08 + vec3(0.24, 0.14, 0.02) * _BoostRush;
  float contrast = _FinalContrast * 2.0 * (1.0 + _GlobalPostContrast), saturation = _FinalSaturation * 2.0;
  vec3 tone = mix(vec3(1), _GlobalPostColor.rgb, _GlobalPostColorStrength) * _EngineGrade;
  ownShare = 1.0 - _EngineGrade + saturation * contrast * tone;
  greyShare = (1.0 - saturation) * contrast * tone;
  lift = (0.5 - 0.5 * contrast + _GlobalPostLightness) * tone;
}
