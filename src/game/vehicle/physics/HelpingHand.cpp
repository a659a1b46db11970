#include "game/vehicle/physics/HelpingHand.h"
#include "engine/core/Maths.h"

using engine::Clamp01;

namespace KovraEngine {

void HelpingHand::Feel(bool isFilm, bool isBlow, float speed, float step) {
  constexpr float lasts = 1;  // s
  _ledAfterBlow = isBlow ? lasts : std::max(_ledAfterBlow - step, 0.f);
  _speedInFilm = isFilm ? std::max(_speedInFilm, speed) : 0;
  _offEdge = _holds = 0;
}

// But nobody is helped round a bend that is to be braked for.
void HelpingHand::FeelEdges(float steer, float roomLeft, float roomRight, float tight) {
  constexpr float from = 4, fully = -2;             // m, the second beyond the edge
  constexpr float strength = .85f, isMeant = .25f;  // share; of full lock: a key steers little at first
  constexpr float lessFrom = 90, never = 125;       // m/s²
  const float room = steer > 0 ? roomLeft : roomRight;
  _offEdge = strength * Clamp01((from - room) / (from - fully)) * Clamp01(std::abs(steer) / isMeant) *
      Clamp01((never - tight) / (never - lessFrom));
}

float HelpingHand::Leads() const {
  constexpr float afterBlow = .7f, fades = .5f;  // share; s
  return std::max(afterBlow * Clamp01(_ledAfterBlow / fades), _offEdge);
}

// It costs about as much as the wall would have: who drives cleanly is faster.
float HelpingHand::SpeedKept(float led, float step) {
  constexpr float scrubs = .6f;  // of the speed, for each radian
  _holds = _offEdge > 0 ? std::abs(led) : 0;
  return 1 - Clamp01(scrubs * _holds * step);
}

float HelpingHand::HoldsOnRoad() const {
  constexpr float least = .1f, full = .6f;  // rad/s
  return Clamp01((_holds - least) / (full - least));
}

}  // namespace KovraEngine
