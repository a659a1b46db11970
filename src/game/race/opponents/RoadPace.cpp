#include "game/race/opponents/RoadPace.h"
#include "game/race/session/GameEngine.h"

namespace KovraEngine {

// Found by letting many people drive many roads in four cars, from a slow one to a fast one. They drive at .95 to 1.15 of this pace, and
// once half of a road is known it tells their time for the rest to a second.
static constexpr float straight = 1.01f;            // of the car's top speed, to which they tend on open road
static constexpr float tightest = 69;               // m/s, to which they tend in the tightest bends
static constexpr float bend = .02f;                 // radians in a metre, by which most of the way to the second is done
static constexpr float gains = .25f, loses = .68f;  // shares of what lacks, in a second
static constexpr float most = 10.5f, slowest = 24;  // m/s²; m/s
static constexpr float setsOut = 10.3f;             // m/s², from a standstill
static constexpr float reach = 13.5f;               // m before and behind a place that tell how far the road turns there
static constexpr float slips = .094f;               // twice the share of the pace that rain costs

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
  float time = 0;
  const float atFirst = speed, held = 1 - slips * (1 - GameEngine::Instance()->surfaceFrictionMultiplier);
  _fastest = straight * topSpeed;
  speed = std::max(speed, slowest);
  for (float way = 0; way < turned.back().first + step; way += step) {
    _speeds.push_back(held * speed);
    _times.push_back(time);
    const float turn = (turnedAt(way + reach) - turnedAt(way - reach)) / (2 * reach);
    const float lacks = tightest + (_fastest - tightest) * std::exp(-turn / bend) - speed;
    const float gain = std::min(lacks * (lacks > 0 ? gains : loses), most);
    const float before = std::exchange(speed, std::sqrt(std::max(speed * speed + 2 * gain * step, slowest * slowest)));
    time += step / held / std::min((before + speed) / 2, std::sqrt(atFirst * atFirst + 2 * setsOut * (way + step / 2)));
  }
}

float RoadPace::At(const std::vector<float>& values, float way) {
  const float at = engine::Clamp(way / step, 0, float(values.size() - 1));
  const size_t from = size_t(at), to = std::min(from + 1, values.size() - 1);
  return values[from] + (values[to] - values[from]) * (at - float(from));
}

}  // namespace KovraEngine
