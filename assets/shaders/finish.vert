// One triangle over the whole picture, which knows how the scheme changes colours: by mixing each with its own brightness
// and a steady tone.
#include frame.glsl
uniform float _EngineGrade;
uniform float _FinalContrast = 0.5;     // 0.5 changes nothing
uniform float _FinalSaturation = 0.5;
uniform vec4 _GlobalPostColor;
uniform float _GlobalPostColorStrength;
uniform float _GlobalPostContrast;
uniform float _GlobalPostLightness;
uniform float _GlobalExposure = 0;      // stops
uniform float _OLZblur;                 // up to 25 at 60 m/s
uniform float _Haste = 0.5;             // 0 at 40 m/s, 1 at 90
uniform float _BoostRush;               // 1 in a boost
uniform vec4 _RoadAhead;                // where the road goes on, -1 to 1, and how much that counts

out vec2 screen;                        // -1 to 1
flat out vec3 ownShare, greyShare, lift;
flat out float exposure, rush, streaks;
flat out vec3 edge;
flat out vec4 clear;                    // the middle of what doesn't rush, and how much each way counts on the way out of it
flat out vec2 sides;                    // 1 / how far the picture reaches to its left and right

void main() {
  screen = vec2(gl_VertexID == 1 ? 3 : -1, gl_VertexID == 2 ? 3 : -1);
  gl_Position = vec4(screen, 1.0, 1.0);
  exposure = exp2(_GlobalExposure);
  rush = min(smoothstep(0.5, 1.0, _OLZblur / 25.0) * mix(0.4, 1.35, _Haste) + 0.75 * _BoostRush, 1.35);
  streaks = rush * mix(mix(0.12, 0.24, _Haste), 0.38, _BoostRush) / exposure;  // fast cars have them all the time
  // Upright the road goes on higher up, and a bend soon comes near the edge.
  clear = pixels.y > pixels.x ? vec4(0.0, 0.24, 0.9, 0.95) : vec4(0.0, 0.05, 1.0, 0.9);
  clear.xy = mix(clear.xy, _RoadAhead.xy, _RoadAhead.z);
  sides = 1.0 / (1.0 + vec2(clear.x, -clear.x));
  edge = 0.08 + vec3(0.22, 0.13, 0.02) * min(_BoostRush, 1.0);
  float contrast = _FinalContrast * 2.0 * (1.0 + _GlobalPostContrast), saturation = _FinalSaturation * 2.0;
  vec3 tone = mix(vec3(1), _GlobalPostColor.rgb, _GlobalPostColorStrength) * _EngineGrade;
  ownShare = 1.0 - _EngineGrade + saturation * contrast * tone;
  greyShare = (1.0 - saturation) * contrast * tone;
  lift = (0.5 - 0.5 * contrast + _GlobalPostLightness) * tone;
}
