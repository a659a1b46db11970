#include "game/race/traffic/CivilianTrafficManager.h"
#include "core/Layers.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "core/extensions/SceneExtensions.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/race/traffic/TrafficNode.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/assets/Assets.h"

using engine::Dot, engine::Ref, engine::Vector3, KovraEngine::CivilianCar, KovraEngine::DriftCar, KovraEngine::TrackManager,
    KovraEngine::TrafficNode;

REGISTER(CivilianTrafficManager);

engine::Static<int> CivilianTrafficManager::_nextCivId;

static constexpr float minSpawnDistance = 500, maxSpawnDistance = 800, minDistanceAhead = 250, removalDistance = 150,
                       minSpacing = 50;  // m
static constexpr int nodesPerFrame = 6, pooledPerActive = 10;
static constexpr float frequencyInterval = 1.13f;  // s

// In daily distance races, density and rate increase from the first value to the second.
static constexpr float rampDuration = 90;  // s
static constexpr int rampDensity[] = {10, 20};
static constexpr float rampRate[] = {.75f, 2};  // cars a second

void CivilianCarSpawnData::Declare(engine::Declaration& d) {
  FIELD(Car);
  FIELD(Rarity);
}
void CivilianTrafficManager::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(DynamicSpawning);
  FIELD(CarSet);
}

static Vector3 TrackDirection(const DriftCar& player) {
  Ref<AISteeringNode> node = player.Navigator() ? player.Navigator()->NearestNode() : nullptr;
  return node ? node->object->Transform()->Forward() : engine::Vector3Forward;
}

// ---- pools

void CivilianTrafficManager::Initialize() {
  if (mInitialized) return;
  if (CarSet.empty()) return engine::LogError("[CivilianTrafficManager] No CarAssetSet set, no cars can be created.");
  mInitialized = true;
  mRampTimer = 0;
  if (GameEngine::Instance()->IsDailyDistanceMode()) FollowDailyRamp();
  for (const CivilianCarSpawnData& kind : CarSet) {
    if (!kind.Car) continue;
    int count = int(std::ceil(float(kind.Rarity) / float(TotalRarity()) * float(SpawnDensity * pooledPerActive)));
    if (Assets::HasApplicationHadMemoryWarning()) count /= 2;
    while (int(mCarPools[kind.Car].size()) < count) mCarPools[kind.Car].push_back(MakeCar(kind.Car));
  }
}

void CivilianTrafficManager::Shutdown() {
  for (Car& car : mActiveCars)
    if (car) car->object->Destroy();
  for (auto& [kind, pool] : mCarPools)
    for (Car& car : pool)
      if (car) car->object->Destroy();
  mActiveCars.clear();
  mCarPools.clear();
  mInitialized = false;
}

CivilianTrafficManager::Car CivilianTrafficManager::MakeCar(Car kind) {
  Car car = kind->object->Copy(object)->Get<CivilianCar>();
  car->Template = kind;
  SceneObjectHelpers::SetLayer(car->object, Layers::EngineCivilian, true);
  car->object->SetActive(false);
  return car;
}

int CivilianTrafficManager::TotalRarity() const {
  int total = 0;
  for (const CivilianCarSpawnData& kind : CarSet) total += kind.Rarity;
  return total;
}

CivilianTrafficManager::Car CivilianTrafficManager::AcquireCar() {
  int draw = RandomNorv::Range(0, TotalRarity(), true);
  const auto kind = std::ranges::find_if(CarSet, [&](auto& each) { return (draw -= each.Rarity) < 0; });
  if (kind == CarSet.end() || !kind->Car) return nullptr;
  std::deque<Car>& pool = mCarPools[kind->Car];
  if (pool.empty()) pool.push_back(MakeCar(kind->Car));
  Car car = pool.front();
  pool.pop_front();
  car->object->SetActive(true);
  car->ResetState();
  mActiveCars.push_back(car);
  return car;
}

void CivilianTrafficManager::ReleaseCar(Car car) {
  std::erase(mActiveCars, car);
  car->object->SetActive(false);
  mCarPools[car->Template].push_back(car);
}
void CivilianTrafficManager::ClearWay(Vector3 from, Vector3 to, float reach, bool onlyUnseen) {
  const Vector3 way = to - from;
  for (const Car& car : std::vector<Car>(mActiveCars)) {
    if (onlyUnseen && car->IsVisible()) continue;
    const float share = engine::Clamp01(Dot(PlaceOf(*car) - from, way) / engine::SqrMagnitude(way));
    if (engine::Distance(PlaceOf(*car), from + way * share) < reach) ReleaseCar(car);
  }
}

// ---- each frame

void CivilianTrafficManager::EachFrame() {
  if (!mInitialized) return;
  if (DynamicSpawning) SpawnDynamically();
  ReleaseLeftBehind();
}

void CivilianTrafficManager::ReleaseLeftBehind() {
  Ref<DriftCar> player = GameEngine::PlayerCar();
  const Vector3 way = player ? TrackDirection(*player) : engine::Vector3Forward;
  for (Car car : std::vector<Car>(mActiveCars)) {
    const Vector3 from = player ? PlaceOf(*car) - PlaceOf(*player) : engine::Vector3Zero;
    const bool isBehind = player && Dot(from, player->object->Transform()->Forward()) < 0 && Dot(from, way) < -removalDistance;
    if (car->IsDead() || (isBehind && !car->IsVisible())) ReleaseCar(car);  // cutscenes may look back
  }
}

void CivilianTrafficManager::SpawnDynamically() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->Level() || !GameEngine::PlayerCar()) return;
  if (race->IsDailyDistanceMode()) {
    mRampTimer += Timers::GameDT();
    FollowDailyRamp();
  }
  UpdateFrequency();
  mSpawnTimer -= Timers::GameDT() * mSpawnFrequencyMultiplier;
  if (mSpawnTimer >= 0 || SpawnCountPerSecond <= 0 || spawning) return;
  mSpawnTimer = 1 / SpawnCountPerSecond;
  if (int(mActiveCars.size()) < SpawnDensity) spawning = StartRoutine(SpawnAhead());
}

void CivilianTrafficManager::FollowDailyRamp() {
  const float share = engine::Clamp01(mRampTimer / rampDuration);
  SpawnDensity = rampDensity[0] + int(share * float(rampDensity[1] - rampDensity[0]));
  SpawnCountPerSecond = engine::Lerp(rampRate[0], rampRate[1], share);
}

// The track defines the density: the average of the player's piece and the next two.
void CivilianTrafficManager::UpdateFrequency() {
  mSpawnFrequencyTimer -= Timers::GameDT();
  Ref<TrackManager> track = GameEngine::Instance()->Level()->trackManager;
  if (mSpawnFrequencyTimer >= 0 || !track) return;
  mSpawnFrequencyTimer = frequencyInterval;
  mSpawnFrequencyMultiplier = 1;
  const auto& pieces = track->ActiveTrackPieces();
  const float z = GameEngine::CarPosition().z;
  auto piece =
      std::ranges::find_if(pieces, [&](auto& each) { return each->Entrance->Position().z < z && z < each->Exit->Position().z; });
  if (piece == pieces.end()) return;
  const auto end = piece + std::min<ptrdiff_t>(3, pieces.end() - piece);
  float sum = 0;
  for (auto each = piece; each != end; ++each) sum += (*each)->DailyEndlessTrafficDensityP;
  mSpawnFrequencyMultiplier = sum / float(end - piece);
}

// ---- position of the next car

// Behind the finish, the first racer to arrive would throw the car into the air, in view of the others. A traffic car waits for the
// player, and then drives for about 5 s until the player arrives.
static bool WouldBeBehindFinish(const TrafficNode& node) {
  constexpr float drivenDistance = 105, finishMargin = 20;  // m
  const Ref<LevelController> level = GameEngine::Instance()->Level();
  if (!level || level->IsEndless()) return false;
  return PlaceOf(node).z + (node.IsOncoming ? -drivenDistance : drivenDistance) >
      level->GetFinishLine()->Position().z - finishMargin;
}

engine::Routine CivilianTrafficManager::SpawnAhead() {
  Ref<DriftCar> player = GameEngine::PlayerCar();
  const Vector3 way = TrackDirection(*player);
  std::vector<Ref<TrafficNode>> places;
  int checkedNodes = 0;
  // A copy, since the track may change in the meantime.
  const std::vector<Ref<TrafficNode>> nodes(TrafficNode::AllNodes.begin(), TrafficNode::AllNodes.end());
  for (const Ref<TrafficNode>& node : nodes) {
    if (!player) co_return;
    if (!node || !node->nextNode || !node->prevNode || node->RoadBlock) continue;
    const Vector3 place = PlaceOf(*node), from = place - PlaceOf(*player);
    const float distance = engine::Magnitude(from);
    if (Dot(from, way) <= minDistanceAhead || distance <= minSpawnDistance || distance > maxSpawnDistance) continue;
    const bool isFree =
        std::ranges::none_of(mActiveCars, [&](const Car& car) { return engine::Distance(PlaceOf(*car), place) < minSpacing; });
    if (isFree && node->AllowsSpawn() && !WouldBeBehindFinish(*node)) places.push_back(node);
    if (++checkedNodes % nodesPerFrame == 0) co_await engine::EndOfFrame();
  }
  std::erase_if(places, [](auto& node) { return !node; });
  if (!places.empty()) SpawnAt(*places[RandomNorv::Range(0, int(places.size()), false)]);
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
