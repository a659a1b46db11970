// The great ramps in the middle of wide roads: a bridge that was never finished, stacked containers under steel, a heap of earth, a
// ski jump. All are of one shape, so that who has flown from one knows the others from afar.
#include "content/tracks/PieceMaker.h"

namespace content {

using Build = RampLook::Build;

static RampLook LookOfRamp(Area area) {
  switch (area) {
    case Area::Docks: return {Build::Containers, {0x4C5A66, Surface::Ribbed}, {0x7C8A96, Surface::Ribbed}, 0xE2B22C};
    case Area::Industry: return {Build::Pipes, {0x6C746C, Surface::Ribbed}, {0x84867C, Surface::Ribbed}, 0xD9702A};
    case Area::Quarry: return {Build::Earth, {0xA07C50, Surface::Strata}, {0xB08A5C, Surface::Ground}, 0xF0B429};
    case Area::Mountain:
    case Area::Ice: return {Build::Snow, {0xA6B4C0, Surface::Strata}, {0xE4EEF6, Surface::Snow}, 0xF2602C};
    case Area::Downtown: return {Build::Bridge, {0x9C98A4, Surface::Concrete}, {0x8E8C98, Surface::Concrete}, 0xFFB02E};
    case Area::River: return {Build::Bridge, {0xD6C4A6, Surface::Concrete}, {0xC8B79A, Surface::Concrete}, 0xF2B705};
    default: return {Build::Bridge, {0xB8ACA0, Surface::Concrete}, {0xA8A098, Surface::Concrete}, 0xF2B705};
  }
}

// No wall stands on it: whoever touched one would leave it without going up. Instead cars are led along between its edges, or past.
void PieceMaker::MakeGreatRamp() {
  constexpr float kerb = .35f;  // m over the ramp
  const RampLook look = LookOfRamp(area);
  const float from = lip - greatRun, top = piece.topOfRamp, foot = piece.footOfRamp + .06f;
  const auto over = [this](float d, float h) { return Line([=, this](float z) { return At(z, d, Lift(z) + h); }); };
  const auto face = [this](Mesh& mesh, float way, const Line& low, const Line& high, const Brush& brush, float begin) {
    Band(mesh, way > 0 ? high : low, way > 0 ? low : high, brush, begin, lip);
  };
  for (float s : {-1.f, 1.f}) {
    const Line ground = [this, d = s * foot](float z) { return At(z, d, -.5f); };
    face(*piece.scenery, s, ground, over(s * foot, kerb), look.wall, from);
    face(*piece.scenery, -s, over(s * top, 0), over(s * top, kerb), {look.rim}, from);
    Band(*piece.scenery, over(s < 0 ? -foot : top, kerb), over(s < 0 ? -top : foot, kerb), {look.rim, Surface::Hazard, 1}, from,
        lip);
    constexpr float low = 8, step = 26;  // m: up to there one drives over its edge
    face(*piece.walls, s, ground, over(s * foot, -.3f), {0}, from + low);
    piece.noses.push_back({At(from + low, s * piece.footOfRamp, 6), Vector3(9, 14, 44)});
    for (float z = from + low + step; z <= lip; z += step)
      piece.rails.push_back({At(z, s * piece.footOfRamp, 6), Vector3(9, 14, step)});
  }
  PaveRamp(from + 2, from + 22);
  for (float z = from + 24; z < lip; z += 12.4f) HoldRamp(z, look);
  EndRamp(look);
}

// One sees from afar where it is.
void PieceMaker::PaveRamp(float from, float firstArrow) {
  constexpr float laid = .04f;  // m over it
  const RampLook look = LookOfRamp(area);
  const auto edge = [this](float d) { return Line([=, this](float z) { return At(z, d, Lift(z, d) + laid); }); };
  const float middle = piece.middleOfRamp, top = piece.topOfRamp;
  Band(*piece.scenery, edge(middle - top), edge(middle + top), look.deck, from, lip);
  for (float z = firstArrow; z < lip - 8; z += 18) PaintArrow(z, look.rim);
}

// Straight on, and up.
void PieceMaker::PaintArrow(float z, uint32_t colour) {
  constexpr float deep = 6, thick = 2.6f;  // m
  const float middle = piece.middleOfRamp, wide = piece.topOfRamp * .75f;
  props.Stand(Vector3(0));
  const auto at = [&](float d, float along) { return At(z + along, middle + d, Lift(z + along, middle) + .09f); };
  const Brush paint{colour};
  props.Quad(at(-wide, 0), at(-wide, thick), at(0, deep + thick), at(0, deep), paint);
  props.Quad(at(0, deep), at(0, deep + thick), at(wide, thick), at(wide, 0), paint);
}

// What carries it, or holds it together; flat, for cars slide along there.
void PieceMaker::HoldRamp(float z, const RampLook& look) {
  static constexpr uint32_t containers[] = {0xB8472C, 0x2A7480, 0xD98A2B, 0xC9C4B6, 0x8E3426};
  const float high = Lift(z), edge = piece.footOfRamp;
  for (float s : {-1.f, 1.f}) {
    Stand(z, 0, false);
    switch (look.build) {
      case Build::Bridge:
        props.Box({s * (edge + .1f), -.5f, 0}, {.3f, high + .3f, 1.6f}, {Shade(look.wall.colour, .86f), Surface::Concrete});
        break;
      case Build::Containers:
        for (int level = 0; float(level + 1) * 2.62f < Lift(z - 6); ++level) {
          const uint32_t colour = containers[dice.Pick(5)];
          props.Box({s * (edge - 1), float(level) * 2.62f, 0}, {2.44f, 2.6f, 12.2f}, {colour, Surface::Ribbed});
        }
        break;
      case Build::Pipes:
        for (float h : {.35f, .7f})
          props.Pipe(
              {s * edge, h * Lift(z - 6), -6.2f}, {s * edge, h * Lift(z + 6), 6.2f}, .26f, 8, {h < .5f ? 0xBDB59Cu : 0xC4622Du});
        props.Box({s * edge, -.5f, 0}, {.4f, high + .4f, .5f}, {0x56605C});
        break;
      case Build::Earth:
      case Build::Snow:
        for (float along : {-6.f, -3.f, 0.f, 3.f})
          props.Box({s * edge, -.5f, along}, {.36f, Lift(z + along) + .6f, .4f}, {0x6E5238});
        if (look.build == Build::Earth) break;
        props.Box({s * (edge - .3f), high, 0}, {.12f, 2.6f, .12f}, {0x3A4654});
        props.Box({s * (edge - .3f), high + 1.7f, .45f}, {.06f, .8f, .9f}, {look.rim, Surface::Leaves});
        break;
    }
  }
}

void PieceMaker::EndRamp(const RampLook& look) {
  const float high = Lift(lip), edge = piece.footOfRamp;
  Stand(lip, 0, false);
  props.Box({0, -.5f, .35f}, {2 * edge, high + .4f, .3f}, look.wall);
  props.Box({0, high - .5f, .45f}, {2 * edge, .45f, .2f}, {look.rim, Surface::Hazard});
  if (look.build == Build::Bridge)
    for (float x = .4f - edge; x < edge; x += .55f)  // its steel looks out
      props.Beam({x, high - .8f, .3f}, {x + dice.Between(-.3f, .3f), high - dice.Between(.9f, 1.6f), dice.Between(1.2f, 2.2f)},
          .07f, {0x7A4A34});
  for (float s : {-1.f, 1.f}) {
    props.Box({s * (edge - .2f), high, 0}, {.4f, 3.4f, .4f}, {look.rim, Surface::Hazard});
    props.Box({s * (edge - .2f), high + 3.4f, 0}, {.6f, .5f, .6f}, {0xFF5A3C, Surface::Glow});
  }
}

}  // namespace content
