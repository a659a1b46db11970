#include "game/race/opponents/RoadPace.h"
#include "game/race/session/GameEngine.h"

namespace KovraEngine {

// Found by letting many people drive many roads. They drive at .95 to 1.15 of this pace, and once half of a road is known it tells
// their time for the rest to a second.
static constexpr float straight = 1.01f;          // of the car's top speed, to which they tend on open road
static constexpr float holds = 106;               // m/s² across the road, which tell how fast a bend is
static constexpr float straightest = .001f;       // radians a m
static constexpr float soft = 3;                  // how sharply the one ends and the other begins
static constexpr float brakes = 12;               // m/s², before bends
static constexpr float gains = .7f, most = 9.2f;  // share of what lacks, in a second; m/s²
static constexpr float setsOut = 9.5f;            // m/s², from a standstill
static constexpr float slowest = 24;              // m/s
static constexpr float reach = 25;                // m before and behind a place that tell how far the road turns there
static constexpr float slips = .07f;              // twice the share of the pace that rain costs

static constexpr float step = 10;  // m

void RoadPace::Foresee(engine::Ref<AISteeringNode> start, float topSpeed, float speed) {
  std::vector<std::pair<float, float>> turned;  // m along the road; radians, to both sides
  float heading = 0, sum = 0;
  for (engine::Ref<AISteeringNode> node = start; node && node->nextNode; node = node->nextNode) {
    const engine::Vector3 way = node->nextNode->Place() - node->Place();
    const float from = node->trackProgressValue, to = node->nextNode->trackProgressValue, next = std::atan2(way.x, way.z);
    if (to <= from) break;
    if (!turned.empty()) sum += std::abs(std::remainder(next - heading, 2 * std::numbers::pi_v<float>));
    heading = next;
    turned.emplace_back((from + to) / 2, sum);
  }
  if (turned.size() < 2) return;
  const auto turnedAt = [&](float way) {
    const auto after = std::ranges::upper_bound(turned, way, {}, &std::pair<float, float>::first);
    if (after == turned.begin()) return 0.f;
    if (after == turned.end()) return sum;
    const auto& [from, before] = after[-1];
    return before + (after->second - before) * (way - from) / (after->first - from);
  };
  _fastest = straight * topSpeed;
  for (float way = 0; way < turned.back().first + step; way += step) {
    const float turn = (turnedAt(way + reach) - turnedAt(way - reach)) / (2 * reach);
    _bends.push_back(std::sqrt(holds / std::max(turn, straightest)));
    _speeds.push_back(std::pow(std::pow(_fastest, -soft) + std::pow(_bends.back(), -soft), -1 / soft));
  }
  for (size_t at = _speeds.size(); at-- > 1;)
    _speeds[at - 1] = std::min(_speeds[at - 1], std::sqrt(_speeds[at] * _speeds[at] + 2 * brakes * step));

  float time = 0, way = 0, before = std::max(speed, slowest);
  const float held = 1 - slips * (1 - GameEngine::Instance()->surfaceFrictionMultiplier);
  for (float& possible : _speeds) {
    _times.push_back(time);
    const float gain = std::min((possible - before) * gains, most);
    const float next = gain < 0 ? possible : std::sqrt(before * before + 2 * gain * step);
    time += step / held / std::min((before + next) / 2, std::sqrt(speed * speed + 2 * setsOut * (way + step / 2)));
    possible = held * std::exchange(before, next);
    way += step;
  }
}

float RoadPace::At(const std::vector<float>& values, float way) {
  const float at = engine::Clamp(way / step, 0, float(values.size() - 1));
  const size_t from = size_t(at), to = std::min(from + 1, values.size() - 1);
  return values[from] + (values[to] - values[from]) * (at - float(from));
}

}  // namespace KovraEngine
