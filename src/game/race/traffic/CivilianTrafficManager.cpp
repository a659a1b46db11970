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

static constexpr float minSpawnDistance = 500, maxSpawnDistance = 800;  // m from the player
static constexpr float minDistanceAhead = 250;                          // m along the road
static constexpr float removalDistance = 150;                           // m behind the player
static constexpr float minSpacing = 50;                                 // m between cars
static constexpr int nodesPerFrame = 6;                                 // nodes in range that SpawnAhead checks in a frame
static constexpr int poolSizeFactor = 10;  // the pools hold this many times the maximum number of cars, since types are random
static constexpr float frequencyUpdateInterval = 1.13f;  // s

// In daily distance races, the traffic grows heavier.
static constexpr float rampDuration = 90;                 // s
static constexpr int startDensity = 10, endDensity = 20;  // maximum number of cars
static constexpr float startRate = .75f, endRate = 2;     // cars per second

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
  if (GameEngine::Instance()->IsDailyDistanceMode()) UpdateDailyRamp();
  for (const CivilianCarSpawnData& spawnData : CarSet) {
    if (!spawnData.Car) continue;
    const float shareOfType = float(spawnData.Rarity) / float(SumOfRarities());
    int count = int(std::ceil(shareOfType * float(SpawnDensity * poolSizeFactor)));
    if (Assets::HasApplicationHadMemoryWarning()) count /= 2;
    while (int(mCarPools[spawnData.Car].size()) < count) mCarPools[spawnData.Car].push_back(CreateCar(spawnData.Car));
  }
}

void CivilianTrafficManager::Shutdown() {
  const auto destroyAll = [](const auto& cars) {
    for (const Car& car : cars)
      if (car) car->object->Destroy();
  };
  destroyAll(mActiveCars);
  for (const auto& [carTemplate, pool] : mCarPools) destroyAll(pool);
  mActiveCars.clear();
  mCarPools.clear();
  mInitialized = false;
}

CivilianTrafficManager::Car CivilianTrafficManager::CreateCar(Car carTemplate) {
  Car car = carTemplate->object->Copy(object)->Get<CivilianCar>();
  car->Template = carTemplate;
  SceneObjectHelpers::SetLayer(car->object, Layers::EngineCivilian);
  car->object->SetActive(false);
  return car;
}

int CivilianTrafficManager::SumOfRarities() const {
  int sum = 0;
  for (const CivilianCarSpawnData& spawnData : CarSet) sum += spawnData.Rarity;
  return sum;
}

// Chooses a type of car at random. The higher its "Rarity", the more often it is chosen, in spite of the name.
CivilianTrafficManager::Car CivilianTrafficManager::DrawTemplate() const {
  int draw = RandomNorv::RangeWithNewSeed(0, SumOfRarities());
  for (const CivilianCarSpawnData& spawnData : CarSet) {
    draw -= spawnData.Rarity;
    if (draw < 0) return spawnData.Car;
  }
  return nullptr;
}

CivilianTrafficManager::Car CivilianTrafficManager::AcquireCar() {
  const Car carTemplate = DrawTemplate();
  if (!carTemplate) return nullptr;
  std::deque<Car>& pool = mCarPools[carTemplate];
  if (pool.empty()) pool.push_back(CreateCar(carTemplate));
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

// ---- removal

void CivilianTrafficManager::ClearPath(Vector3 from, Vector3 to, float radius, ClearPathOptions options) {
  const Vector3 line = to - from;
  const float squaredLength = engine::SqrMagnitude(line);
  for (const Car& car : std::vector<Car>(mActiveCars)) {  // a copy, since ReleaseCar changes the list
    if (options.onlyInvisible && car->IsVisible()) continue;
    const float fraction = squaredLength > 0 ? engine::Clamp01(Dot(PositionOf(*car) - from, line) / squaredLength) : 0;
    if (engine::Distance(PositionOf(*car), from + line * fraction) < radius) ReleaseCar(car);
  }
}

void CivilianTrafficManager::ReleaseCarsBehind() {
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  const auto isLeftBehind = [&](const CivilianCar& car) {
    if (!player) return false;
    const Vector3 offset = PositionOf(car) - PositionOf(*player);
    return Dot(offset, player->object->Transform()->Forward()) < 0 && Dot(offset, TrackDirection(*player)) < -removalDistance;
  };
  for (const Car& car : std::vector<Car>(mActiveCars)) {  // a copy, since ReleaseCar changes the list
    const bool isUnseen = !car->IsVisible();              // visible cars stay, since cutscenes may look back
    if (car->IsDead() || (isUnseen && isLeftBehind(*car))) ReleaseCar(car);
  }
}

// ---- each frame

void CivilianTrafficManager::EachFrame() {
  if (!mInitialized) return;
  if (DynamicSpawning) SpawnDynamically();
  ReleaseCarsBehind();
}

void CivilianTrafficManager::SpawnDynamically() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->Level() || !GameEngine::PlayerCar()) return;
  if (race->IsDailyDistanceMode()) {
    mRampTimer += Timers::GameDT();
    UpdateDailyRamp();
  }
  UpdateFrequency();
  mSpawnTimer -= Timers::GameDT() * mSpawnFrequencyMultiplier;
  if (mSpawnTimer >= 0 || SpawnCountPerSecond <= 0 || mSpawnRoutine) return;
  mSpawnTimer = 1 / SpawnCountPerSecond;
  if (int(mActiveCars.size()) < SpawnDensity) mSpawnRoutine = StartRoutine(SpawnAhead());
}

void CivilianTrafficManager::UpdateDailyRamp() {
  const float progress = engine::Clamp01(mRampTimer / rampDuration);
  SpawnDensity = startDensity + int(progress * float(endDensity - startDensity));
  SpawnCountPerSecond = engine::Lerp(startRate, endRate, progress);
}

// Updates the factor for how often cars appear: the average of DailyEndlessTrafficDensityP on the player's piece and the next two.
// All tracks lead towards +z, so the player's z coordinate tells which piece this is.
void CivilianTrafficManager::UpdateFrequency() {
  mSpawnFrequencyTimer -= Timers::GameDT();
  Ref<TrackManager> track = GameEngine::Instance()->Level()->trackManager;
  if (mSpawnFrequencyTimer >= 0 || !track) return;
  mSpawnFrequencyTimer = frequencyUpdateInterval;
  mSpawnFrequencyMultiplier = 1;
  const auto& pieces = track->ActiveTrackPieces();
  const float z = GameEngine::CarPosition().z;
  auto piece =
      std::ranges::find_if(pieces, [&](auto& each) { return each->Entrance->Position().z < z && z < each->Exit->Position().z; });
  if (piece == pieces.end()) return;
  constexpr ptrdiff_t averagedPieces = 3;
  const auto end = piece + std::min(averagedPieces, pieces.end() - piece);
  float sum = 0;
  for (auto it = piece; it != end; ++it) sum += (*it)->DailyEndlessTrafficDensityP;
  mSpawnFrequencyMultiplier = sum / float(end - piece);
}

// ---- position of the next car

// Returns true if a traffic car that starts at this node would be near the finish line or beyond it when the player reaches it. The
// first racer behind the line would ram it, and the wreck would fly through the view of the others.
static bool WouldBeBeyondFinish(const TrafficNode& node) {
  // Way in m that the car drives until the player reaches it. It starts only about 5 s before, when the player comes near.
  constexpr float drivenDistance = 105;
  constexpr float finishMargin = 20;  // m
  const Ref<LevelController> level = GameEngine::Instance()->Level();
  if (!level || level->IsEndless()) return false;
  // The z coordinate is the position along the road.
  const float z = PositionOf(node).z + (node.IsOncoming ? -drivenDistance : drivenDistance);
  return z > level->GetFinishLine()->Position().z - finishMargin;
}

static bool IsInSpawnRange(const TrafficNode& node, const DriftCar& player, Vector3 trackDirection) {
  const Vector3 offset = PositionOf(node) - PositionOf(player);
  const float distance = engine::Magnitude(offset);
  return Dot(offset, trackDirection) > minDistanceAhead && distance > minSpawnDistance && distance <= maxSpawnDistance;
}

bool CivilianTrafficManager::IsFree(const TrafficNode& node) const {
  return std::ranges::none_of(
      mActiveCars, [&](const Car& car) { return engine::Distance(PositionOf(*car), PositionOf(node)) < minSpacing; });
}

engine::Routine CivilianTrafficManager::SpawnAhead() {
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  const Vector3 trackDirection = TrackDirection(*player);
  std::vector<Ref<TrafficNode>> candidates;
  int checkedNodes = 0;
  // References to all nodes, since the track may change, and nodes be destroyed, in the meantime.
  const std::vector<Ref<TrafficNode>> nodes(TrafficNode::AllNodes.begin(), TrafficNode::AllNodes.end());
  for (const Ref<TrafficNode>& node : nodes) {
    if (!player) co_return;
    if (!node || !node->nextNode || !node->prevNode || node->RoadBlock) continue;
    if (!IsInSpawnRange(*node, *player, trackDirection)) continue;
    if (IsFree(*node) && node->AllowsSpawn() && !WouldBeBeyondFinish(*node)) candidates.push_back(node);
    ++checkedNodes;
    if (checkedNodes % nodesPerFrame == 0) co_await engine::EndOfFrame();  // spreads the search over several frames
  }
  std::erase_if(candidates, [](auto& node) { return !node; });
  if (!candidates.empty()) SpawnAt(*candidates[RandomNorv::Range(0, int(candidates.size()))]);
}

void CivilianTrafficManager::SpawnAt(const TrafficNode& node) {
  int lane = 0;
  Vector3 position = node.GetRandomSpawnPoint(lane);
  Ref<LevelController> level = GameEngine::Instance()->Level();
  if (!level || !level->TryGetGroundHeightAt(position, position.y, {.heightOffset = 5})) return;
  if (Car car = AcquireCar()) car->Initialize(GetNextId(), node, lane, position);
}
