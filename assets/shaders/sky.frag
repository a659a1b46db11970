#shader "Sky"
#vertex sky.vert
#wide
#include frame.glsl
in vec3 far;
out vec4 result;

// Used for the whole scene, since fog and reflections take their colours from the sky.
uniform vec4 _SkyHigh = vec4(0.06, 0.20, 0.54, 1);
uniform vec4 _SkyLow = vec4(0.55, 0.69, 0.81, 1);
uniform vec4 _SunHaze = vec4(0.3, 0.23, 0.14, 1);
uniform float _Clouds = 0.6;
uniform vec4 _CloudLay = vec4(1, 0, 0, 1);
uniform vec4 _CloudRim = vec4(0.46, 0.78, 0, 0);
uniform float _LitWindows;
uniform float _Wet;
uniform float _HallFloor;               // see `hall` in frame.glsl
uniform float _HallHeight;

void main() {
#ifdef IN_HALL
  vec3 way = normalize(far);                           // below the horizon: the reflection in the floor
  result = vec4(Hall(vec3(eye.x, hall.x + sign(way.y) * (eye.y - hall.x), eye.z), vec3(way.x, abs(way.y), way.z), way.y < 0.0 ? 0.35 : 0.0, way.y < 0.0 ? 3.2 : 1.3), 1.0);
#else
  vec3 way = normalize(far), sky = Air(way);
  float toSun = dot(way, sunDirection), glare = max(toSun, 0.0);
#ifndef NO_CLOUDS
  // Lit from the side of the sun. Long streaks across the view, unless cloudTransform turns them.
  vec2 p = way.xz / (max(way.y, 0.0) + 0.12);
  p = vec2(dot(p, cloudTransform.xy), dot(p, cloudTransform.zw)) + cloudThresholds.zw;
  float n = Cloud(p * vec2(0.9, 2.6)) * 0.5 + Cloud(p * vec2(2.1, 6.0) + 7.0) * 0.3 + Cloud(p * vec2(5.0, 13.0)) * 0.2;
  float cover = smoothstep(cloudThresholds.x, cloudThresholds.y, n) * clouds * smoothstep(0.02, 0.2, way.y);
  sky = mix(sky, skyLow * 0.9 + sunColour * 0.16 + sunHaze * (glare * glare * glare) * 0.7, cover);
#endif
  float s2 = glare * glare, s4 = s2 * s2, s5 = s4 * glare, s10 = s5 * s5, s20 = s10 * s10;        // as in Air
  float s60 = s20 * s20 * s20, s120 = s60 * s60, s240 = s120 * s120;
  float sun = smoothstep(0.99952, 0.99978, toSun) * 4.0 + s240 * s240 * 0.7 + s60 * 0.16;        // a disc in its glare
  result = vec4(sky + sunColour * sun * smoothstep(0.3, 0.4, shadowStrength), 1.0);            // hidden by thick clouds
#endif
}
