// All opaque surfaces: roads, buildings, land, cars. Compiled separately for each kind; see Surface in src/engine/core/Mesh.h.
#shader "Surface", "Kovra/VF_Shadows_Dual_Spec", "Kovra/VF_Shadows_Ground", "Kovra/VF_Shadows_ReflectionMap"
#shader "Kovra/VF_Shadows_Dual_Spec_Wet", "Kovra/VF_Shadows_Ground_Wet", "Kovra/VF_Shadows_ReflectionMap_Wet"
#kinds Surface
#wide ROAD KERB FACADE RIBBED GROUND WATER STRATA SNOW CONCRETE TRACK BANK SHOP
#include light.glsl
#ifdef CAR
#include car.glsl
#endif
layout(location = 0) out vec4 result;
#ifdef SEPARATE_LAMPS
layout(location = 1) out vec4 paint;    // see lamps.frag
#endif

uniform vec4 _Color = vec4(1);
uniform sampler2D _MainTex;
uniform vec4 _MainTex_ST = vec4(1, 1, 0, 0);
uniform sampler2D _PatchTex;            // puddles
uniform float _RainIntensity = 1;       // the higher, the larger the puddles
uniform sampler2D _SignTex;             // texts on signs, as opacity with soft edges
uniform float _Shops;                   // 1: the road is lined with lit windows
uniform float _SnowOnRoad;              // 0 to 1

// ---- lines that never flicker

// Returns how much of a pixel a line covers. Lines never get thinner than a pixel, only fainter.
float Line(float x, float centre, float width, float pixel) {
  return clamp((width * 0.5 - abs(x - centre)) / pixel + 0.5, 0.0, 1.0) * min(1.0, width / pixel);
}

// The same for a repeated line. It fades to its mean where it is too small to see.
float Beat(float x, float period, float width, float pixel) {
  float line = Line(mod(x, period), period * 0.5, width, pixel);
  return mix(line, width / period, smoothstep(0.3, 0.9, pixel / period));
}

// Returns the distance in m by which a surface moves past the camera in one frame.
float Gone(vec3 normal) { return length(cameraMovement.xz - normal.xz * dot(cameraMovement, normal)); }

// Returns how far a repeated pattern has to fade to its mean, because it moves so far in each frame that it would flicker.
float Rush(float period, vec3 normal) { return smoothstep(0.15, 0.45, Gone(normal) / period); }

// ---- surfaces

// Returns how strong the traces of wheels are at a distance from the middle of their path.
float Worn(float aside) {
  float w = max(1.0 - 0.125 * aside * aside, 0.0), w2 = w * w, w4 = w2 * w2;  // approximates exp(-aside * aside)
  return w4 * w4;
}

const float shopWidth = 7.0;            // m along the street

#ifdef ROAD
// Returns how often wheels pass at a distance in m from the middle of the road.
float Wheels(float aside) { return Worn(aside * 0.294) * 0.5 + Worn((aside - 5.4) / 1.1) * 0.25; }

// Repaired patches, one lane wide, which are darker or lighter than the road. They give a sense of speed.
float Mended(float u, float v, vec2 pixel) {
  float lane = floor(u / 3.75), aside = abs(u / 3.75 - lane - 0.5) * 3.75, bays = v / 15.0 + lane * 0.37, bay = floor(bays);
  float dice = Hash(vec2(lane + 9.0, bay + 3.0)), from = 5.0 * fract(dice * 17.0), most = 4.0 + 6.0 * fract(dice * 29.0);
  float along = most * 0.5 - abs((bays - bay) * 15.0 - from - most * 0.5);
  vec2 cover = clamp(vec2(1.6 - aside, along) / pixel + 0.5, 0.0, 1.0);
  return cover.x * cover.y * (1.0 - smoothstep(1.0, 5.0, pixel.y)) * (dice < 0.4 ? 0.0 : dice < 0.72 ? -0.34 : 0.26);
}

vec3 Asphalt(vec3 base, vec2 pixel, out float gloss, out float streaks) {
  float u = grain.x, v = grain.y, half_ = grain.z, z = place.z;  // v restarts with each piece of road, where patches would be cut off
  float rubber = Wheels(abs(u));
  float fine = mix(Cloud(vec2(u, v) * 11.0), 0.5, smoothstep(0.03, 0.14, max(pixel.x, pixel.y)));
  streaks = Cloud(vec2(u * 1.3, z * 0.3));
  float broad = Cloud(vec2(u * 0.35, z * 0.06)) * 0.6 + streaks * 0.4;
  vec3 colour = base * (0.86 + 0.16 * fine + 0.24 * (broad - 0.5)) * (1.0 - 0.5 * rubber) * (1.0 + Mended(u, v, pixel));
  colour *= 1.0 - 0.45 * Beat(v, 20.0, 0.3, pixel.y);
  gloss = 0.5 + 0.5 * rubber;

  float edge = Line(abs(u), half_ - 0.55, 0.24, pixel.x);
  float dashes = Line(abs(u), 3.75, 0.2, pixel.x) + (half_ < 9.0 ? Line(u, 0.0, 0.2, pixel.x) : 0.0);
  dashes *= Beat(v, 10.0, 4.0, pixel.y);
  float lane = (mod(u, 3.75) - 1.875) * sign(grain.w), along = abs(mod(v, 18.0) - 9.0);
  float arrow = clamp((0.3 - abs(lane - 0.7 + along * 0.8)) / pixel.x + 0.5, 0.0, 1.0) * step(along, 1.7) * step(abs(u), 7.5);
  arrow *= min(1.0, abs(grain.w)) * step(0.01, abs(grain.w)) * 0.9;
  // The shoulder beyond the edge line: hatching that slants back towards the road.
  float hatch = Beat(v + abs(u), 10.0, 1.1, pixel.x + pixel.y) * clamp((abs(u) - half_) / pixel.x, 0.0, 1.0);
  float paint = clamp(edge + dashes + arrow + hatch, 0.0, 1.0) * (0.82 + 0.18 * fine);
  colour = mix(colour, vec3(0.86, 0.83, 0.74), paint);
#ifdef BARE_ROAD
  return colour;
#else
  // Snow stays where no wheels go. Where the road is wider than usual (Course::HalfWidth), cars pass the obstacle in its
  // middle on both sides.
  float aside = mix(abs(u), abs(abs(u) - 8.6), clamp((half_ - 8.0) / 4.5, 0.0, 1.0));
  return mix(colour, vec3(0.72, 0.78, 0.86), _SnowOnRoad * smoothstep(0.45, 0.85, broad + 0.12 - 0.9 * Wheels(aside) + 0.018 * aside));
#endif
}

// At night, a wet street reflects the light of the shops beside it. It uses z, since other coordinates would leave a line where
// pieces of road meet.
vec3 ShopsInTheWet(vec3 mirror, float graze, float streaks) {
  const float front = 15.5;             // m from the middle of the street: Course::houseDistance
  float reach = (front - sign(mirror.x) * grain.x) / max(abs(mirror.x), 1e-3);  // none straight ahead
  float rise = abs(mirror.y) * reach, along = (place.z + mirror.z * reach) / shopWidth;
  float hue = Hash(vec2(floor(along), sign(mirror.x)));
  vec3 light = hue < 0.5 ? vec3(1.0, 0.62, 0.3) : hue < 0.75 ? vec3(1.0, 0.25, 0.45) : vec3(0.2, 0.75, 0.95);
  float edge = smoothstep(0.0, 0.25, fract(along)) * (1.0 - smoothstep(0.75, 1.0, fract(along)));
  float many = smoothstep(0.02, 0.11, fwidth(along));  // from afar the shops are one band of light
  light = mix(light * edge, vec3(0.6, 0.47, 0.35), many);
  return light * exp(-rise * 0.16) * wet * (0.1 + graze) * 0.9 * (0.6 + 0.8 * streaks);
}
#endif

#ifdef TRACK
vec3 Rutted(vec3 base, vec2 pixel) {
  float u = grain.x, v = grain.y, z = place.z;  // as in Asphalt
  float ruts = Worn((abs(u) - 2.0) / 0.7) + 0.7 * Worn((abs(u) - 5.2) / 0.8);
  float broad = Cloud(vec2(u * 0.6, z * 0.05)) * 0.6 + Cloud(vec2(u * 2.6, z * 0.25)) * 0.4;
  float fine = mix(Cloud(vec2(u, v) * 7.0), 0.5, smoothstep(0.04, 0.2, max(pixel.x, pixel.y)));
  vec3 colour = base * (0.8 + 0.3 * broad + 0.14 * fine) * (1.0 - 0.3 * ruts);
  // Drifted material and bare ground, which give a sense of speed.
  float laid = Cloud(vec2(u * 0.24 + 5.0, z * 0.22)), bare = Cloud(vec2(u * 0.45, z * 0.17 + 7.0));
  colour *= 1.0 + 1.1 * smoothstep(0.54, 0.7, laid) - 0.35 * smoothstep(0.55, 0.75, bare);
  return mix(colour, vec3(0.95), 0.5 * Line(abs(u), grain.z - 0.5, 0.35, pixel.x) * smoothstep(0.3, 0.5, broad));
}
#endif

#ifdef FACADE
// Rooms by floor, with two or three panes each. From afar only their mean is left. Rooms are so wide that the eye can follow them
// at speed, when the bars between the panes have already faded.
vec3 Windows(vec3 base, vec2 pixel, vec3 way, vec3 normal, out vec3 shine) {
  const vec2 room = vec2(5.2, 3.4);
  bool isGlass = grain.z < 0.5;
  vec2 cell = grain.xy / room, part = fract(cell), sharp = room / pixel, frame = isGlass ? vec2(0.05, 0.14) : vec2(0.2, 0.36);
  float panes = isGlass ? 3.16 : 2.5, bar = isGlass ? 0.06 : 0.1, seed = floor(grain.z * 97.0 + 0.5);
  float clear = smoothstep(1.1, 3.3, min(sharp.x, sharp.y)), rush = Rush(room.x, normal);
  float bars = clamp((fract((part.x - frame.x) * panes) - bar) * sharp.x * 0.35, 0.0, 1.0);
  bars = mix(1.0 - bar, bars, clamp(1.4 - 1.3 * Gone(normal), 0.0, clear));
  vec2 inside = clamp((part - frame) * sharp, 0.0, 1.0);
  float pane = mix(inside.x, 1.0 - frame.x, rush) * inside.y;
  pane = bars * mix((1.0 - frame.x) * (1.0 - frame.y), pane, clear * (1.0 - 0.6 * rush));  // what remains of the floors; otherwise a street would show stripes
  // Lit rooms fade together with their frames. Without these they would look like boards in a pile.
  float dice = Hash(floor(cell) + seed), mood = fract(dice * 37.0), apart = clear * (1.0 - rush) * (1.0 - rush);
  float lit = mix(grain.w * 0.32 * (1.0 - 0.75 * rush), step(1.0 - grain.w, dice) * (0.25 + 0.75 * mood * mood), apart) * litWindows;
  vec3 lamp = mix(vec3(1.0, 0.6, 0.26), vec3(0.75, 0.85, 1.0), step(0.78, mood)) * (0.65 + 0.35 * part.y);
  // The glass reflects the houses on the other side of the street, and the sky above them.
  float straight = abs(dot(way, normal)), reach = 31.0 / max(straight, 0.03);
  float low = 1.0 - clamp(way.y, 0.0, 1.0);            // like Air, but without the sun
  float roof = 8.0 + 46.0 * Hash(vec2(floor((place.z + way.z * reach) / 23.0), 5.0));
  float open = mix(0.5, smoothstep(-1.0, 4.0, place.y + way.y * reach - roof), clear);
  vec3 mirror = mix(skyLow * 0.3, mix(skyHigh, skyLow, low * low), open) * (0.4 + 0.6 * (1.0 - straight) * (1.0 - straight));
  // Blinds, each lowered by a different amount, and a sill below the panes.
  float blind = clamp((part.y - 1.0 + 0.75 * fract(dice * 91.0)) * sharp.y, 0.0, 1.0) * apart * (isGlass ? 0.4 : 0.85);
  float sill = isGlass ? 0.0 : clamp((0.035 - abs(part.y - frame.y + 0.045)) * sharp.y + 0.5, 0.0, 1.0) * clear;
  shine = pane * (mirror * (isGlass ? 1.7 : 1.0) * (0.75 + 0.4 * dice * apart) * (1.0 - 0.75 * blind) + lit * lamp * 0.8);
  return mix(base * (mix(1.15, 0.35, pane) + 0.4 * sill), vec3(0.5, 0.46, 0.39), pane * blind);
}
#endif

#ifdef SHOP
// Shops, bars, lobbies and garages. Each has its own light, paint and sign, or a closed shutter. grain.w can give a whole house
// one trade.
vec3 Shops(vec3 base, vec2 pixel, vec3 way, vec3 normal, out vec3 shine) {
  float seed = floor(grain.z + 0.5), shop = floor(grain.x / shopWidth), x = grain.x - shop * shopWidth, y = grain.y - 0.5;  // above the pavement
  float dice = Hash(vec2(shop, seed)), hue = fract(dice * 23.0), trade = grain.w > 0.0 ? grain.w : dice;
  float isBar = step(0.5, trade) * step(trade, 0.65), isShut = step(0.65, trade) * step(trade, 0.77);
  float isLobby = step(0.77, trade) * step(trade, 0.9), isGarage = step(0.9, trade);
  float near = (1.0 - smoothstep(0.12, 0.5, max(pixel.x, pixel.y))) * (1.0 - Rush(1.0, normal)), day = max(1.0 - 2.0 * litWindows, 0.0);

  // The room behind the glass: the height at which the view meets the back wall, or the ceiling in front of it.
  const float deep = 5.0, high = 3.5;
  float into = max(-dot(way, normal), 0.02), level = y + way.y * deep / into, ceiling = step(high, level);
  float room = (0.2 + 0.18 * clamp(level, 0.0, high) + 0.3 * ceiling) * (1.0 - 0.8 * isGarage * (1.0 - ceiling)) * (1.0 - 0.45 * step(level, 1.1));
  // Goods in the window.
  float stand = grain.x * 1.15, kind = fract(floor(stand) * 0.618 + dice), tall = 0.5 + step(0.3, kind) * (0.35 + 1.3 * fract(kind * 7.0));
  float goods = step(y, tall) * step(abs(fract(stand) - 0.5), 0.16 + 0.24 * fract(kind * 13.0)) * (1.0 - isGarage);
  room *= 1.0 - 0.7 * mix(0.2, goods, near);
  float spot = (x - 2.2 - 2.6 * fract(dice * 5.0)) / 1.7;  // a bright spot, which is all that a passing driver notices
  room *= max(1.5 - 0.4 * spot * spot, 0.5);
  vec3 light = mix(mix(vec3(1.0, 0.6, 0.28), vec3(1.0, 0.84, 0.62), hue), vec3(0.55, 0.72, 0.86), max(isLobby, step(0.85, hue)));

  float sill = 0.4 + 0.7 * isBar - 0.35 * (isLobby + isGarage), head = 3.1 + 0.3 * isLobby;
  float glass = step(0.35, x) * step(x, shopWidth - 0.35) * step(sill, y) * step(y, head);
  float bars = 1.0 - 0.7 * near * step(fract(x / 1.75), 0.07) * (1.0 - isGarage);
  // Shelves and goods on them. They are horizontal, so they stay visible at any speed.
  float shelf = (y - sill) * 1.55, on = fract(shelf), isShop = step(trade, 0.5);
  vec3 ware = mix(vec3(1.1, 0.7, 0.45), vec3(0.55, 0.9, 0.95), fract(floor(shelf) * 0.618 + dice * 57.0));
  float full = isShop * step(0.1, on) * (1.0 - smoothstep(0.42, 0.5 + 0.4 * (1.0 - near), on)) * step(y, 2.3);
  float frame = step(abs(y - 2.62), 0.06) + isShop * step(on, 0.1) * step(y, 2.4) * 0.5;
  float letter = grain.x * 2.1, written = step(0.28, fract(letter)) * step(0.16, fract(floor(letter) * 0.618 + dice)) *
                                          step(abs(x - 3.7), 1.0 + 1.5 * hue) * step(abs(y - 3.8), 0.17);
  float board = step(3.5, y) * step(y, 4.15) * (1.0 - isLobby) * step(0.2, x) * step(x, shopWidth - 0.2);
  vec3 paint = clamp(abs(fract(fract(dice * 71.0) + vec3(0.0, 0.667, 0.333)) * 6.0 - 3.0) - 1.0, 0.0, 1.0) * 0.75 + 0.1;
  bool isDarkBoard = fract(dice * 7.0) < 0.5;          // glowing letters on a dark board; otherwise dark letters on a lit one
  float lit = isDarkBoard ? 0.06 + 1.5 * written * near : 1.0 - 0.8 * written * near;

  vec3 shutter = mix(vec3(0.26), paint, 0.12) * (0.75 + 0.25 * step(0.5, fract(y * 3.0)) * near);
  light *= mix(vec3(1.0), ware, 0.8 * full);
  bars *= 1.0 - 0.8 * min(frame, 1.0);
  vec3 face = mix(base, shutter, glass * isShut);
  face = mix(face, paint * 0.3, 0.7 * step(y, sill - 0.05));
  glass *= 1.0 - isShut;
  face = mix(face, light * room * bars * 0.5, glass * day) * (1.0 - glass * (1.0 - day) * 0.9);
  face = mix(face, paint * (isDarkBoard ? 0.25 + written : 0.8 * lit), board);
  vec3 mirror = skyLow * (0.05 + 0.4 * (1.0 - into) * (1.0 - into));
  shine = glass * (light * room * bars * litWindows * 0.75 + mirror * (0.3 + 0.5 * day)) + board * paint * lit * litWindows * (1.0 - 0.7 * isShut);
  return face;
}
#endif

#ifdef SIGN
vec3 Panel(vec3 base, vec2 pixel) {
  vec2 p = grain.xy, size = grain.zw;
  vec2 rim = min(p, size - p);
  float border = Line(min(rim.x, rim.y), 0.16, 0.09, pixel.x) * step(1.5, size.y);  // on small signs it would cover the text
  // Sharp at any distance.
  const float texels = 256.0, blur = 3.5;
  float words = (texture(_SignTex, uv).a - 0.5) / clamp(pixel.x * texels / (size.x * blur), 0.08, 1.0) + 0.5;
  return size.x < 1.0 ? vec3(0.2) : mix(base, vec3(0.9), clamp(border + clamp(words, 0.0, 1.0), 0.0, 1.0));
}
#endif

// Returns the colour of the surface before lighting.
vec3 Base(vec2 pixel, vec3 way, vec3 normal, out vec3 shine, out float gloss, out float streaks) {
  vec3 base = tint * _Color.rgb;
  shine = vec3(0), gloss = streaks = 0.0;
#ifdef HAS_MainTex
  base *= ToLinear(texture(_MainTex, uv * _MainTex_ST.xy + _MainTex_ST.zw).rgb);
#endif
#if defined(ROAD)
  base = Asphalt(base, pixel, gloss, streaks);
#elif defined(TRACK)
  base = Rutted(base, pixel);
#elif defined(SHOP)
  base = Shops(base, pixel, way, normal, shine);
#elif defined(KERB)
  float stripe = mix(step(mod(grain.y, 4.0), 2.0), 0.5, max(smoothstep(0.5, 2.5, pixel.y), Rush(5.0, normal)));
  base = mix(base, mix(vec3(0.85), vec3(0.72, 0.07, 0.04), stripe), smoothstep(0.15, 0.4, grain.z));
#elif defined(FACADE)
  base = Windows(base, pixel, way, normal, shine);
#elif defined(RIBBED)
  base *= 1.0 - 0.28 * (1.0 - smoothstep(0.1, 0.4, pixel.x)) * smoothstep(-0.3, 0.3, sin(grain.x * 15.7));
#elif defined(GROUND)
  base *= 0.78 + 0.3 * Cloud(place.xz * 0.11) + 0.2 * Cloud(place.xz * 0.6);
#elif defined(STRATA)
  float layer = place.y * 0.55 + Cloud(place.xz * 0.07) * 1.6;
  base *= 0.78 + 0.3 * Hash(vec2(floor(layer), 3.0)) + 0.12 * Cloud(place.xz * 0.9 + place.y);
  base *= mix(vec3(1.08, 0.97, 0.9), vec3(0.94, 1.02, 1.08), Hash(vec2(floor(layer), 8.0)));
#elif defined(CONCRETE)
  float stain = Cloud(vec2(grain.y * 0.22, grain.x * 0.08)) * 0.5 + Cloud(vec2(grain.y * 0.9, grain.x * 0.2)) * 0.5;
  float slab = mix(fract(floor(grain.y * 0.125 + 0.5) * 0.618), 0.5, smoothstep(2.0, 6.0, pixel.y));
  base *= (0.7 + 0.3 * stain + 0.28 * slab) * (1.0 - 0.3 * Beat(grain.y, 8.0, 0.12, pixel.y));
#elif defined(BANK)
  // Slabs, with moss where water collects at the bottom, and streaks where it runs down from the edge. The streaks use z, or they
  // would end where pieces of road meet.
  float up = grain.x, column = place.z * 0.5, left = floor(column);
  float slab = fract(dot(floor(vec2(grain.y * 0.1, up * 0.136)), vec2(0.618, 0.37)));
  float run = mix(Hash(vec2(left, 2.0)), Hash(vec2(left + 1.0, 2.0)), smoothstep(0.0, 1.0, column - left));
  base *= (0.84 + 0.26 * slab) * (1.0 - 0.4 * Line(up, 7.35, 0.2, pixel.x));
  base *= 1.0 - 0.5 * clamp(run * 3.0 - 1.6, 0.0, 1.0) * clamp(up * 0.08 - 0.12, 0.0, 1.0);
  base = mix(base, vec3(0.075, 0.085, 0.055), 0.75 * clamp(1.8 + 2.6 * run * run - up * 1.5, 0.0, 1.0));
#elif defined(SIGN)
  base = Panel(base, pixel);
#elif defined(HAZARD)
  float stripe = clamp((abs(fract((grain.x + grain.y) / 1.4) - 0.5) - 0.25) * 1.4 / max(pixel.x, pixel.y) + 0.5, 0.0, 1.0);
  float rush = grain.z * Rush(1.4, normal);
  base = mix(base, vec3(0.03), mix(stripe, 0.5, max(smoothstep(0.5, 1.4, pixel.x), rush)));
#elif defined(CHEVRON)
  float x = grain.w > 0.0 ? grain.x : grain.z - grain.x, tip = x + abs(grain.y - abs(grain.w) * 0.5) * 0.9;
  base = mix(base, vec3(0.02), clamp((abs(fract(tip / 1.1) - 0.5) - 0.25) * 1.1 / pixel.x + 0.5, 0.0, 1.0));
#elif defined(PLAIN)
  // A bevel: the edges of solid objects catch the light.
  vec2 rim = min(grain.xy, grain.zw - grain.xy);
  base *= 1.0 + 0.35 * (1.0 - smoothstep(0.0, max(0.07, pixel.x), min(rim.x, rim.y))) * min(1.0, 0.07 / max(pixel.x, pixel.y));
#endif
  return base;
}

void main() {
  vec3 toEye = eye - place;
  float far = length(toEye);
  vec3 way = -toEye / far;
#ifdef GLOW
  float power = grain.z > 1.5 ? 0.3 + 2.3 * min(litWindows * 1.6, 1.0) : 2.6;
  result = vec4(Fog(tint * _Color.rgb * power, way, far), 1.0);
#ifdef SEPARATE_LAMPS
  paint = vec4(0);
#endif
#else
  vec3 normal = normalize(facing), mirror = reflect(way, normal), shine;
  float gloss, streaks;
  vec3 base = Base(max(fwidth(grain.xy), vec2(1e-4)), way, normal, shine, gloss, streaks);
  base = max(mix(vec3(0.18), base, contrast), 0.0);

  float sky = lamps.a, lit = Lit(), facingSun = dot(normal, sunDirection);
#ifdef LEAVES
  float through = -facingSun * grain.z;  // cloth and steam glow in front of the sun
  facingSun = facingSun * 0.6 + 0.4;
#endif
  float sun = max(facingSun - 0.03, 0.0) * lit * smoothstep(0.0, 0.6, sky);
#ifdef LEAVES
  sun = max(sun, through * sky);
#endif
  vec3 ambient = mix(ambientDown, ambientUp, normal.y * 0.5 + 0.5) * mix(0.12 + 0.09 * sunColour.g, 1.0, sky);
  float soaked = wet;
#ifdef HAS_PatchTex
#ifndef SNOW                            // snow absorbs rain
  float puddle = smoothstep(0.5, 0.8, texture(_PatchTex, place.xz * vec2(0.05, 0.03)).r * _RainIntensity);
  puddle = mix(puddle, 0.3, 0.9 * smoothstep(20.0, 80.0, far));  // from afar, all of a wet road shines
  soaked += puddle * 0.6;
  base *= 0.62 - 0.3 * puddle;          // wet surfaces are darker
#endif
#endif
  vec3 near = lamps.rgb * 2.0 + Lights(normal, mirror, soaked);
#ifdef CAR
  near += _NearLight.rgb;
#endif
  vec3 colour = base * (sunColour * sun + ambient + near) + shine;

#if defined(ROAD) || defined(TRACK) || defined(SNOW)
  float graze = 1.0 - max(dot(-way, normal), 0.0);
  graze *= graze * graze * graze * graze;
#endif
#if defined(ROAD) || defined(TRACK)
  colour += Air(vec3(mirror.x, abs(mirror.y), mirror.z)) * graze * (0.12 + soaked) * sky;
  float m = max(dot(mirror, sunDirection), 0.0), m3 = m * m * m, m6 = m3 * m3, m12 = m6 * m6;
  colour += sunColour * (m12 * m12) * (0.10 + soaked) * gloss * lit * sky;
  colour += near * graze * soaked * 0.6;
#endif
#ifdef ROAD
#ifndef BARE_ROAD
  colour += ShopsInTheWet(mirror, graze, streaks) * step(0.2, litWindows * soaked * sky) * _Shops;
#endif
#endif
#ifdef SNOW
  colour += graze * ambientUp * 0.25;
#endif
#ifdef WATER
  vec2 p = place.xz * vec2(0.5, 0.25);
  vec2 ripple = vec2(Cloud(p * 2.0) - Cloud(p * 2.0 + 0.4), Cloud(p * 3.0 + 9.0) - Cloud(p * 3.0 + 9.4)) * 0.35 / (1.0 + far * 0.01);
  vec3 wave = normalize(vec3(ripple.x, 1.0, ripple.y));
  vec3 seen = reflect(way, wave);
  float fresnel = 0.06 + 0.94 * pow(1.0 - clamp(dot(-way, wave), 0.0, 1.0), 4.0);
  colour = mix(colour, Air(vec3(seen.x, abs(seen.y), seen.z)) * 0.72, fresnel * 0.85);
  colour += sunColour * pow(max(dot(seen, sunDirection), 0.0), 180.0) * 1.6 * lit;
#endif
#if defined(SIGN) || defined(CHEVRON)
  colour += base * 0.25;                // they reflect headlights
#endif
#ifdef CAR
  colour = CarColour(base, normal, way, near, lit * smoothstep(0.0, 0.6, sky), sky, grain.xyz);
#endif
  result = vec4(Fog(Grade(colour), way, far), 1.0);
#ifdef SEPARATE_LAMPS
#if defined(ROAD)
  paint = vec4(base, soaked);
#elif defined(CAR)
  paint = vec4(base * (1.0 + 0.5 * grain.y), 0.0);
#else
  paint = vec4(base, 0.0);
#endif
#endif
#endif
}
