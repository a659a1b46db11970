// Steps along edges are mixed with the pixels beyond, where no samples did it: the longer a step, the gentler its slope.
#shader "Smooth"
#vertex screen.vert
in vec2 screen;
out vec4 result;
uniform sampler2D picture;

float Bright(vec4 shown) { return dot(shown.rgb, vec3(0.3, 0.59, 0.11)); }
float At(ivec2 p) { return Bright(texelFetch(picture, clamp(p, ivec2(0), textureSize(picture, 0) - 1), 0)); }

// Pixels until the border between two rows of pixels ends. off: how much brighter than the border it is there; most: the least that counts
float Follow(vec2 from, vec2 way, vec2 size, float border, float most, out float off) {
  float far = 0.0, pace = 1.0;
  for (int i = 0; i < 8; ++i) {
    far += pace;
    off = Bright(texture(picture, (from + way * far) / size)) - border;
    if (abs(off) >= most) break;
    pace = min(pace + 0.5, 4.0);
  }
  return far;
}

void main() {
  vec2 size = vec2(textureSize(picture, 0)), at = (screen * 0.5 + 0.5) * size;
  ivec2 p = ivec2(at);
  result = texelFetch(picture, p, 0);
  float m = Bright(result), up = At(p + ivec2(0, 1)), down = At(p - ivec2(0, 1)), right = At(p + ivec2(1, 0)), left = At(p - ivec2(1, 0));
  float most = max(m, max(max(up, down), max(right, left))), range = most - min(m, min(min(up, down), min(right, left)));

  // Only a loop saves work without a card.
  for (int round = range > 0.06 * most + 0.02 ? 1 : 0; round > 0; --round) {
    float a = At(p + ivec2(-1, 1)), b = At(p + ivec2(1, 1)), c = At(p + ivec2(-1, -1)), d = At(p + ivec2(1, -1));
    bool lies = abs(a + c - 2.0 * left) + 2.0 * abs(up + down - 2.0 * m) + abs(b + d - 2.0 * right) >=
        abs(a + b - 2.0 * up) + 2.0 * abs(left + right - 2.0 * m) + abs(c + d - 2.0 * down);
    float ahead = lies ? up : right, behind = lies ? down : left;
    bool isAhead = abs(ahead - m) >= abs(behind - m);
    vec2 along = lies ? vec2(1, 0) : vec2(0, 1), across = along.yx * (isAhead ? 1.0 : -1.0);
    float beyond = isAhead ? ahead : behind, border = (m + beyond) * 0.5, least = abs(beyond - m) * 0.25, off, offBack;
    float far = Follow(at + across * 0.5, along, size, border, least, off), back = Follow(at + across * 0.5, -along, size, border, least, offBack);
    // This row gives way towards the end at which the other one takes over.
    float share = ((far < back ? off : offBack) < 0.0) != (m < border) ? 0.5 - min(far, back) / (far + back) : 0.0;
    float alone = clamp(abs((2.0 * (up + down + left + right) + a + b + c + d) / 12.0 - m) / range, 0.0, 1.0);
    alone *= alone * (3.0 - 2.0 * alone);                // dots and thin lines
    result = texture(picture, (at + across * max(share, alone * alone * 0.7)) / size);
  }
}
