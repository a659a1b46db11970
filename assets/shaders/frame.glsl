// What every shader knows of the picture that is being drawn: the same record as FrameValues in src/engine/render/FrameValues.h.
layout(std140) uniform Frame {
  mat4 view;                    // from the world to the picture
  mat4 shadowView;
  vec3 eye; float moment;       // metres; seconds
  vec3 across; float lensNear;  // the picture's sides in the world; metres
  vec3 upwards; float lensFar;
  vec3 sunWay; float shadowStrength;      // towards the sun
  vec3 sunColour; float lightCount;       // colours are linear
  vec3 skyHigh; float clouds;
  vec3 skyLow; float litWindows;          // 0 by day, 1 at night
  vec3 sunHaze; float wet;                // how much a road mirrors
  vec3 ambientUp; float fogThickness;     // per metre
  vec3 ambientDown; float fogMost;        // what stands far away never melts quite away
  vec2 pixels; float fogStart; float fogLumaGate;
  vec2 shadowBias;              // metres towards the sun, and off a face, where its shadow is looked up
  vec2 hall;                    // in a hall, under IN_HALL: where its floor lies, and how high its ceiling is over it, metres
  vec3 travel; float samples;   // of the eye since the last picture, metres; of each pixel
  vec4 darkTone;                // what dark colours turn to, and how much; below what brightness: see toneRims
  vec4 brightTone;              // and bright ones
  vec2 toneRims;                // 1 / the brightness where darkness ends; where brightness begins
  float fogFloor, contrast;     // where air settles, metres; of what things are painted with: 1 leaves them as they are
  vec4 cloudLay;                // how clouds are stretched and turned: two rows
  vec4 cloudRim;                // where they begin and are thickest in their noise; its place
  vec4 lightPlaces[12];         // with reach
  vec4 lightColours[12];
  vec4 lightWays[12];           // of a beam; 0 shines all round
};
uniform sampler2DShadow shadowMap;
uniform sampler2D depths;       // of the solid world

// As the built-in one, which divides by the width even where that is known beforehand.
float smoothstep(float from, float to, float x) {
  float t = clamp((x - from) * (1.0 / (to - from)), 0.0, 1.0);
  return t * t * (3.0 - 2.0 * t);
}

// What the air looks like in a direction.
vec3 Air(vec3 way) {
  float low = exp(-max(way.y, 0.0) * 1.55), toSun = max(dot(way, sunWay), 0.0);
  float s2 = toSun * toSun, s4 = s2 * s2, s5 = s4 * toSun, s10 = s5 * s5, s20 = s10 * s10;
  return mix(skyHigh, skyLow, low * low * low) + sunHaze * ((s5 * 0.45 + s20 * s20 * 0.6) * low);
}

#ifdef IN_HALL
// A hall that goes on for ever: rows of bright panels under its ceiling, and a glow all round where it ends. Where the panels are
// depends on the place they are seen from, so that their reflections glide over a car that turns. blur: 0 to 1; strength: of the panels
vec3 Hall(vec3 from, vec3 way, float blur, float strength) {
  float size = 4.4 / hall.y;                           // under a higher ceiling everything is larger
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

// Soft noise from 0 to 1, with features one unit wide.
float Cloud(vec2 p) {
  vec2 i = floor(p), f = p - i, low = fract(i * vec2(0.1031, 0.1030)), high = fract((i + 1.0) * vec2(0.1031, 0.1030));
  vec4 x = vec4(low.x, high.x, low.x, high.x), y = vec4(low.yy, high.yy), sum = 2.0 * x * y + 33.33 * (x + y);
  vec4 corners = fract((x + y + 2.0 * sum) * (x + sum));  // Hash of all four
  f = f * f * (3.0 - 2.0 * f);
  vec2 sides = mix(corners.xz, corners.yw, f.x);
  return mix(sides.x, sides.y, f.y);
}

vec3 ToLinear(vec3 shown) { return shown * (shown * (shown * 0.305306 + 0.682171) + 0.012523); }

// The shadow of a box with rounded edges, dark in the middle. at: -0.5 to 0.5 from side to side
float SoftBox(vec2 at) { return 1.0 - smoothstep(0.0, 1.0, length(max(abs(at) * 2.0 - 0.45, 0.0) / 0.55)); }

float Metres(float depth) { return lensNear * lensFar / (lensFar - depth * (lensFar - lensNear)); }

// What moving lights give a place, whichever way it faces.
vec3 Lamps(vec3 at) {
  vec3 sum = vec3(0);
  for (int i = 0; i < int(lightCount); ++i) {
    vec3 to = lightPlaces[i].xyz - at;
    float far = length(to), fall = max(0.0, 1.0 - far / lightPlaces[i].w), beam = 1.0;
    if (dot(lightWays[i].xyz, lightWays[i].xyz) > 0.0) beam = smoothstep(0.86, 0.985, dot(-to / far, lightWays[i].xyz));
    sum += lightColours[i].rgb * fall * fall * beam;
  }
  return sum / (1.0 + 0.7 * sum);
}

// How much the camera's lens enlarges: 1.1 in the chase, 5 in a shot of something far off.
float Lens() { return length(vec3(view[0].y, view[1].y, view[2].y)); }
