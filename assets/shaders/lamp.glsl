// Light of a moving lamp on a surface. A wet road stretches its reflection towards the eye.
vec3 LampLight(int i, vec3 at, vec3 normal, vec3 mirror, float polish) {
  vec3 to = lightPositions[i].xyz - at;
  float far = length(to);
  to /= far;
  float fall = max(0.0, 1.0 - far / lightPositions[i].w), beam = 1.0;
  if (dot(lightDirections[i].xyz, lightDirections[i].xyz) > 0.0) beam = smoothstep(0.86, 0.985, dot(-to, lightDirections[i].xyz));
  vec3 light = lightColours[i].rgb * fall * fall * beam * (0.15 + 0.85 * max(dot(normal, to), 0.0));
#if defined(ROAD) || defined(WET)
  vec2 off = vec2(dot(normalize(mirror.xz), normalize(to.xz)), mirror.y - to.y);
  light += lightColours[i].rgb * polish * fall * pow(max(off.x, 0.0), 700.0) * exp(-abs(off.y) * 7.0) * 4.0;
#endif
  return light;
}
