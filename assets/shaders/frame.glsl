// Values of the current frame for all shaders. Must match FrameValues in src/engine/render/FrameValues.h.
layout(std140) uniform Frame {
  mat4 viewProjection;                      // from world to clip space
  mat4 shadowView;
  vec3 eye; float time;                     // m; s
  vec3 cameraRight; float nearPlane;        // horizontal axis of the picture in the world; near plane in m
  vec3 cameraUp; float farPlane;
  vec3 sunDirection; float shadowStrength;  // direction to the sun
  vec3 sunColour; float lightCount;         // all colours are linear
  vec3 skyHigh; float clouds;
  vec3 skyLow; float litWindows;            // 0 by day, 1 at night
  vec3 sunHaze; float wet;                  // how strongly roads reflect
  vec3 ambientUp; float fogDensity;         // per m
  vec3 ambientDown; float maxFog;           // maximum fog, below 1, so that distant objects stay visible
  vec2 resolution; float fogStart; float fogLumaGate;
  vec2 shadowBias;                          // offsets in m for shadow look-ups: towards the sun, and away from the surface
  vec2 hall;                                // with IN_HALL: height of the floor in the world, height of the ceiling above it, in m
  vec3 cameraMovement; float samples;       // movement of the eye since the last frame, in m; samples per pixel
  vec4 darkTone;                            // the tone of dark colours, and its strength; see toneLimits for the limit
  vec4 brightTone;                          // the same for bright colours
  vec2 toneLimits;                          // 1 / brightness up to which colours are dark; brightness from which they are bright
  float fogFloor, contrast;                 // height at which fog settles, in m; contrast of materials, 1 for unchanged
  vec4 cloudTransform;                      // stretching and rotation of clouds: two rows of a matrix
  vec4 cloudThresholds;                     // noise values at which clouds begin and are thickest; offset of the noise
  vec4 lightPositions[12];                  // with range in w
  vec4 lightColours[12];
  vec4 lightDirections[12];                 // direction of a beam; 0 for light in all directions
};
uniform sampler2DShadow shadowMap;
uniform sampler2D depths;       // of opaque objects

// Like the built-in function, but it avoids the division if the width is a constant.
float smoothstep(float from, float to, float x) {
  float t = clamp((x - from) * (1.0 / (to - from)), 0.0, 1.0);
  return t * t * (3.0 - 2.0 * t);
}

// The colour of the air in a direction.
vec3 Air(vec3 way) {
  float low = exp(-max(way.y, 0.0) * 1.55), toSun = max(dot(way, sunDirection), 0.0);
  float s2 = toSun * toSun, s4 = s2 * s2, s5 = s4 * toSun, s10 = s5 * s5, s20 = s10 * s10;
  return mix(skyHigh, skyLow, low * low * low) + sunHaze * ((s5 * 0.45 + s20 * s20 * 0.6) * low);
}

#ifdef IN_HALL
// An endless hall: rows of bright panels under its ceiling, and a glow at the horizon. The panels depend on the point from which
// they are seen, so that their reflections move over a turning car. blur: 0 to 1; strength: brightness of the panels.
vec3 Hall(vec3 from, vec3 way, float blur, float strength) {
  float size = 4.4 / hall.y;                           // larger under a higher ceiling
  vec2 at = (from.xz + way.xz * ((hall.y - from.y + hall.x) / max(way.y, 0.01))) * size;
  vec2 off = abs(mod(at + vec2(2.0, 5.0), vec2(4.0, 10.0)) - vec2(2.0, 5.0)) - vec2(0.5, 4.3);
  float soft = 0.12 + blur * 1.3, far = length(at - from.xz * size);
  float panel = (1.0 - smoothstep(-soft, soft, off.x)) * (1.0 - smoothstep(-soft, soft, off.y)) * exp(-far * far * 0.004);
  return Air(way) + ambientUp * (panel * strength);
}
#endif

float Hash(vec2 p) {
  p = fract(p * vec2(0.1031, 0.1030));
  p += dot(p, p.yx + 33.33);
  return fract((p.x + p.y) * p.x);
}

// Smooth noise from 0 to 1, with features of size 1.
float Cloud(vec2 p) {
  vec2 i = floor(p), f = p - i, low = fract(i * vec2(0.1031, 0.1030)), high = fract((i + 1.0) * vec2(0.1031, 0.1030));
  vec4 x = vec4(low.x, high.x, low.x, high.x), y = vec4(low.yy, high.yy), sum = 2.0 * x * y + 33.33 * (x + y);
  vec4 corners = fract((x + y + 2.0 * sum) * (x + sum));  // Hash for all four corners
  f = f * f * (3.0 - 2.0 * f);
  vec2 sides = mix(corners.xz, corners.yw, f.x);
  return mix(sides.x, sides.y, f.y);
}

vec3 ToLinear(vec3 shown) { return shown * (shown * (shown * 0.305306 + 0.682171) + 0.012523); }

// The shadow of a box with rounded edges, dark in the middle. at: from -0.5 to 0.5 on both axes
float SoftBox(vec2 at) { return 1.0 - smoothstep(0.0, 1.0, length(max(abs(at) * 2.0 - 0.45, 0.0) / 0.55)); }

float Metres(float depth) { return nearPlane * farPlane / (farPlane - depth * (farPlane - nearPlane)); }

// Light from moving lamps at a point, regardless of its surface direction.
vec3 Lamps(vec3 at) {
  vec3 sum = vec3(0);
  for (int i = 0; i < int(lightCount); ++i) {
    vec3 to = lightPositions[i].xyz - at;
    float far = length(to), fall = max(0.0, 1.0 - far / lightPositions[i].w), beam = 1.0;
    if (dot(lightDirections[i].xyz, lightDirections[i].xyz) > 0.0) beam = smoothstep(0.86, 0.985, dot(-to / far, lightDirections[i].xyz));
    sum += lightColours[i].rgb * fall * fall * beam;
  }
  return sum / (1.0 + 0.7 * sum);
}

// Magnification of the camera's lens: 1.1 in the chase camera, 5 in a close-up from far away.
float Lens() { return length(vec3(viewProjection[0].y, viewProjection[1].y, viewProjection[2].y)); }
