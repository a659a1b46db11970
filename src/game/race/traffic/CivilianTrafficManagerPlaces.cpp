// Where traffic appears: out of sight, and so that the player can drive past each car once they meet.
#include "core/Layers.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackMarkers.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/race/traffic/CivilianTrafficManager.h"
#include "game/race/traffic/TrafficNode.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Dot, engine::Ref, engine::Vector3, KovraEngine::DriftCar, KovraEngine::TrafficNode;

static constexpr float nearest = 500, farthest = 800, aheadOfPlayer = 250, apart = 50;  // m
static constexpr float fastest = 120;                                                   // m/s of any player
static constexpr int nodesPerFrame = 6;

// ---- where they meet, at the usual pace of both. A car that is still far off waits for the player.

static constexpr float pace = 100, paceOfTraffic = 16;  // m/s
static constexpr float waits = 400;                     // m before them, until the player is so near

static float Closing(bool isOncoming, float by = pace) { return isOncoming ? by + paceOfTraffic : by - paceOfTraffic; }

// m that the player drives until then; ahead: m between them
static float DrivenUntilMet(float ahead, bool isOncoming) {
  const float near = std::min(ahead, waits);
  return ahead - near + near * pace / Closing(isOncoming);
}

// The first node after so many m of its way; below 0: before it.
static const TrafficNode* After(const TrafficNode& from, float way) {
  const TrafficNode* node = &from;
  const bool isBack = way < 0;
  for (way = std::abs(way); node && way > 0;) {
    const TrafficNode* next = (isBack ? node->prevNode : node->nextNode).Get();
    if (next) way -= engine::Distance(PlaceOf(*node), PlaceOf(*next));
    node = next;
  }
  return node;
}

// m of road between the two as it sets out.
static float WayAsItSetsOut(const TrafficNode& spawn) {
  float way = 0;
  for (const TrafficNode* node = &spawn; node && engine::Distance(PlaceOf(*node), PlaceOf(spawn)) < waits;) {
    const TrafficNode* const before = (spawn.IsOncoming ? node->nextNode : node->prevNode).Get();
    if (before) way += engine::Distance(PlaceOf(*before), PlaceOf(*node));
    node = before;
  }
  return std::max(way, waits);
}

// However fast the player is: on open road, with a lane to spare, neither just behind a crest nor in a bend, where one slides and can't
// choose. Whoever comes towards him may be held up by others before they meet.
static bool IsSeenInTime(const TrafficNode& spawn) {
  constexpr float slowest = 85, early = 1.6f * 105;       // m/s; m: of the player
  constexpr float toMiddle = 4.5f, eye = 2.5f, body = 1;  // m from its lanes to the road's middle; above the ground
  constexpr float mostTurn = 40;                          // degrees of the road between them
  const float between = WayAsItSetsOut(spawn) * paceOfTraffic;
  const float first = spawn.IsOncoming ? 0 : between / Closing(false, fastest), last = between / Closing(spawn.IsOncoming, slowest);
  const TrafficNode *met = After(spawn, first), *player = After(spawn, spawn.IsOncoming ? first + early : first - early);
  for (float way = first; way < last;) {
    if (!met || !player || met->lanes < 2) return false;
    const engine::Transform &from = *player->object->Transform(), &to = *met->object->Transform();
    if (engine::Angle(from.Forward(), to.Forward()) > mostTurn ||
        engine::Physics::Linecast(from.Position() - from.Right() * toMiddle + engine::Vector3Up * eye,
            to.Position() + engine::Vector3Up * body, LayerMasks::EngineWall | LayerMasks::EngineGround))
      return false;
    if (met->nextNode) way += engine::Distance(to.Position(), PlaceOf(*met->nextNode));
    met = met->nextNode.Get();
    player = player->nextNode.Get();
  }
  return true;
}
// Whoever is thrown up by a ramp or a crest comes down on what stands behind it, or has no time to see it.
static bool IsWhereOneLands(const TrafficNode& spawn) {
  constexpr float flight = 3.4f * fastest, greatFlight = 4.8f * fastest;  // m: the longest ones, and a second
  constexpr float above = 12, acrossRoad = 4.5f;                          // m; twice that is from its lanes to the others
  constexpr float throwsUp = 1.2f, throwsHigh = 6;  // m; how much less the road rises from one node to the next
  const TrafficNode* node = After(spawn, waits / Closing(spawn.IsOncoming) * paceOfTraffic);
  std::vector<float> heights;  // back towards the player
  for (float way = 0; node && way < greatFlight;) {
    const engine::Transform& place = *node->object->Transform();
    float height = place.Position().y;
    for (const float aside : {0.f, acrossRoad, 2 * acrossRoad})
      if (const engine::RaycastHit road =
              engine::Physics::Raycast(place.Position() - place.Right() * aside + engine::Vector3Up * above, -engine::Vector3Up,
                  2 * above, LayerMasks::EngineGround))
        height = std::max(height, road.point.y);
    heights.push_back(height);
    if (const size_t i = heights.size();
        i > 2 && 2 * heights[i - 2] - heights[i - 3] - height > (way < flight ? throwsUp : throwsHigh))
      return true;
    const TrafficNode* const before = (spawn.IsOncoming ? node->nextNode : node->prevNode).Get();
    if (before) way += engine::Distance(PlaceOf(*before), PlaceOf(*node));
    node = before;
  }
  return false;
}

// Behind the line the first to arrive would throw it up, before the eyes of the others.
static bool IsMetInSprint(const TrafficNode& node, const DriftCar& player) {
  return IsInSprint(PlaceOf(player).z + DrivenUntilMet(engine::Distance(PlaceOf(node), PlaceOf(player)), node.IsOncoming));
}

// m from the player, since the nearest place comes first; none: a car there would be near another one, now or as he meets it. Whom he
// meets at least a second apart he can pass one by one; towards the end of an endurance run it is half of one. Two from both sides may
// be met at once: they are a gate to thread, which comes before all others.
std::optional<float> CivilianTrafficManager::TurnOf(const TrafficNode& node, const DriftCar& player) const {
  constexpr float gate = 15, usual = 110, busy = 10;  // m that the player drives; cars, of which a road is no longer a quiet one
  const float metApart = usual * std::min(busy / float(SpawnDensity), 1.f);
  const Vector3 place = PlaceOf(node), way = TrackDirection(player);
  const float distance = engine::Distance(place, PlaceOf(player)), met = DrivenUntilMet(distance, node.IsOncoming);
  bool makesGate = false;
  for (const Car& car : mActiveCars) {
    const Vector3 to = PlaceOf(*car) - PlaceOf(player);
    if (engine::Distance(PlaceOf(*car), place) < apart) return {};
    if (Dot(to, way) <= 0) continue;
    const float between = std::abs(DrivenUntilMet(engine::Magnitude(to), car->IsOncoming()) - met);
    if (car->IsOncoming() != node.IsOncoming && between < gate) makesGate = true;
    else if (between < metApart) return {};
  }
  return makesGate ? distance - farthest : distance;
}

engine::Routine CivilianTrafficManager::SpawnAhead() {
  Ref<DriftCar> player = GameEngine::PlayerCar();
  const Vector3 way = TrackDirection(*player);
  Ref<TrafficNode> next;
  float first = engine::Infinity;
  int looked = 0;
  // the track may change meanwhile
  const std::vector<Ref<TrafficNode>> nodes(TrafficNode::AllNodes.begin(), TrafficNode::AllNodes.end());
  for (const Ref<TrafficNode>& node : nodes) {
    if (!player) co_return;
    if (!node || !node->nextNode || !node->prevNode || node->RoadBlock) continue;
    const Vector3 from = PlaceOf(*node) - PlaceOf(*player);
    const float distance = engine::Magnitude(from);
    if (Dot(from, way) <= aheadOfPlayer || distance <= nearest || distance > farthest) continue;
    if (const auto turn = node->AllowsSpawn() ? TurnOf(*node, *player) : std::nullopt;
        turn && *turn < first && !IsMetInSprint(*node, *player) && IsSeenInTime(*node) && !IsWhereOneLands(*node)) {
      next = node;
      first = *turn;
    }
    if (++looked % nodesPerFrame == 0) co_await engine::EndOfFrame();
  }
  if (next) SpawnAt(*next);
}

void CivilianTrafficManager::SpawnAt(const TrafficNode& node) {
  int lane = 0;
  Vector3 place = node.GetRandomSpawnPoint(lane);
  Ref<LevelController> level = GameEngine::Instance()->Level();
  if (!level || !level->TryGetGroundHeightAt(place, place.y, 5)) return;
  Car car = AcquireCar();
  if (!car) return;
  car->Initialize(GetNextId(), node, lane, place);
}
