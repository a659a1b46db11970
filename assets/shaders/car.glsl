// Lacquer, metal, glass and rubber of cars. grain: clear coat, metallic share, roughness, height above the ground in m.

uniform vec4 _GlobalCarAmbientMultiplier = vec4(1);
uniform float _GlobalCarAmbientBoost;

// What a mirror sees: the air, a line of distant hills, a long bright cloud overhead that gives bonnets and roofs their streak of
// light, and the ground. blur softens it for rough metal.
vec3 Surroundings(vec3 d, float blur) {
#ifdef IN_HALL
  vec3 from = vec3(place.x, hall.x + abs(place.y - hall.x), place.z), above = Hall(from, vec3(d.x, abs(d.y), d.z), blur, 7.0);
  // Walls of light that are visible only in the lacquer: a line along each side, and a sheen on all flat parts.
  float edge = 0.025 + blur * 0.3, walls = smoothstep(-0.07 - edge, -0.07 + edge, d.y) * (1.0 - smoothstep(0.02, 0.6 + blur * 0.3, d.y));
  walls += 0.8 * smoothstep(0.0, 0.02 + blur, d.y) * (1.0 - smoothstep(0.07, 0.1 + blur, d.y)) * (1.0 - blur);
  vec3 below = ambientDown * 0.35 * (1.0 - smoothstep(-0.03 - blur * 0.5, 0.03 + blur * 0.5, d.y));
  return below + above * smoothstep(-0.03 - blur * 0.5, 0.03 + blur * 0.5, d.y) + (ambientUp * 2.6 + sunColour * 0.2) * walls * (0.5 + 0.5 * d.x * d.x);
#else
  vec3 sky = Air(d);
  float edge = 0.05 + blur * 0.5, cloud = 1.0 - smoothstep(0.09 - edge, 0.09 + edge, abs(d.y - 0.80 + 0.16 * d.x));
  sky += (ambientUp * 0.9 + skyLow * 0.4) * cloud * (1.0 - 0.6 * blur);
  vec2 wave = fract(d.xz * vec2(1.1, 2.7) + vec2(0.0, 0.16)) * 2.0 - 1.0;  // parabolas instead of sines, which take ten times as long
  float hills = 0.05 - dot(wave * (1.0 - abs(wave)), vec2(0.1, 0.056)), soft = 0.014 + blur * 0.4;
  vec3 far = mix(skyLow * 0.5, sky, smoothstep(hills - soft, hills + soft, d.y));
  vec3 below = mix(ambientDown * 0.9 + sunColour * 0.04, ambientDown * (0.25 + 0.8 * blur), clamp(-d.y * 2.2, 0.0, 1.0));
  return mix(below, far, smoothstep(-0.01 - blur * 0.5, 0.01 + blur * 0.5, d.y));
#endif
}

// light: from nearby lamps; sky: the visible share of the sky; finish: clear coat, metallic share, roughness
vec3 CarColour(vec3 base, vec3 normal, vec3 way, vec3 light, float lit, float sky, vec3 finish) {
#ifdef IN_HALL
  if (place.y < hall.x) normal.y = -normal.y, way.y = -way.y;                          // the car's reflection in the floor is lit like the car
#endif
  // Where a crease turns by more than a pixel can show, it reflects everything that it turns to. Otherwise single pixels would
  // sparkle.
  float turn = min(length(fwidth(normal)) * 1.5, 1.0), dull = 1.0 / (1.0 + 60.0 * turn * turn);
  float coat = finish.x, metal = finish.y, rough = finish.z, height = clamp(grain.w / 0.75, 0.0, 1.0);
  normal = normalize(normal - way * max(0.04 + dot(normal, way), 0.0));              // with few triangles, a normal can point away at an outline
  vec3 mirror = reflect(way, normal), half_ = normalize(sunDirection - way);
  float facing = clamp(-dot(normal, way), 0.0, 1.0), sun = max(dot(normal, sunDirection), 0.0) * lit;
  // Low parts that face down see the car's own shadow on the road instead of a lit one.
  float open = mix(0.25 + 0.75 * height, 1.0, clamp(normal.y * 0.7 + 0.5, 0.0, 1.0)), indoors = mix(0.3, 1.0, sky);
#ifdef IN_HALL
  float above = normal.y * 0.5 + 0.5;
#else
  float above = normal.y * (0.18 * normal.y + 0.46) + 0.36;                          // flanks see more of the ground than of the sky
#endif
  vec3 down = mix(ambientDown, vec3(dot(ambientDown, vec3(0.3, 0.59, 0.11))), 0.5);  // otherwise pale cars would have two colours
  vec3 around = mix(down, ambientUp, above) * open * mix(0.12 + 0.09 * sunColour.g, 1.0, sky);
  around = around * _GlobalCarAmbientMultiplier.rgb * (1.0 + _GlobalCarAmbientBoost) + light;

  vec3 colour = base * (1.0 - metal * 0.5) * (around + sunColour * sun);
  // Flakes under the coat, or bare metal: a broad reflection in the colour of the metal.
  float spot = max(dot(normal, half_), 0.0), s4 = spot * spot * spot * spot, s12 = s4 * s4 * s4, s24 = s12 * s12;
  colour += base * metal * (Surroundings(mirror, max(min(rough * 2.2, 1.0), turn)) * open * 1.25 * indoors + sunColour * lit * pow(spot, mix(90.0, 6.0, rough)) * 0.9 + light);
  // Clear coat: weak when seen head-on, a full mirror at a glancing angle.
#ifdef IN_HALL
  const float least = 0.13;                            // the lamps are brighter than they look
#else
  const float least = 0.08;
#endif
  float away = 1.0 - facing, glance = coat * (least + (1.0 - least) * away * away * away * away * away);
  vec3 seen = Surroundings(mirror, turn) * (mirror.y < 0.0 ? mix(0.35, 1.0, height) : 1.0) * indoors;
  seen += light * 0.45 * smoothstep(0.0, 0.4, mirror.y);  // lamps hang over the road, and show the shape of a car at night
  colour = mix(colour, seen, min(glance, 1.0));
  colour += sunColour * coat * lit * (pow(spot, 900.0 * dull) * 5.0 * dull + s24 * s24 * s12 * 0.1);
#ifdef IN_HALL
  colour *= exp(min(place.y - hall.x, 0.0) * 1.2);     // the floor reflects only a part
#endif
  return colour * mix(0.6, 1.0, smoothstep(0.08, 0.7, grain.w));                      // dust and shade at the bottom
}
