// Included first by every shader of the interface. Colours are multiplied by alpha.
noperspective in vec2 uv;
noperspective in vec4 tint;
#ifndef PLAIN                                          // PLAIN: upright, and not masked
noperspective in vec2 element;                         // 0 to 1, from the bottom left of the element
flat in vec4 mask;
flat in float smoothed;
#endif
uniform vec4 screen, maskTurn, maskStart, maskArea;
uniform sampler2D picture, halo;                       // halo: the atlas, with the pictures of soft masks
out vec4 result;

// Returns the visible share of this pixel. Discards pixels outside the masks.
#ifdef PLAIN
float Visible() { return 1.0; }
#else
float Visible() {                                      // discards last, since graphics cards need the neighbouring pixels for derivatives
  vec2 p = gl_FragCoord.xy, m = maskTurn.xy * p.x + maskTurn.zw * p.y + maskStart.xy;
  vec2 inside = min(element, 1 - element) / fwidth(element) + 0.5;
  float share = smoothed > 0 ? clamp(inside.x, 0, 1) * clamp(inside.y, 0, 1) : 1;
  bool isHidden = p.x < mask.x || p.y < mask.y || p.x > mask.z || p.y > mask.w;
  if (maskArea.z > 0) {
    isHidden = isHidden || any(lessThan(m, maskArea.xy)) || any(greaterThan(m, maskArea.zw));
    share *= texture(halo, m).a;
  }
  if (isHidden) discard;
  return share;
}
#endif

vec4 Texel() {
  vec4 c = texture(picture, uv);
  return screen.z > 0 ? c : vec4(c.rgb * c.a, c.a);
}

vec4 Tinted(vec4 c) { return c * vec4(tint.rgb * tint.a, tint.a); }

void Finish(vec4 c) {
  float grain = fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715)))) - 0.5;   // dithering, against bands in slow gradients
  result = c + vec4(vec3(grain / 255.0 * c.a), 0);
}
