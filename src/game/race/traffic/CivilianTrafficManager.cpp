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

void CivilianCarSpawnData::Declare(engine::Declaration& d) {
  FIELD(Car);
  FIELD(Rarity);
}

void CivilianTrafficManager::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(DynamicSpawning);
  FIELD(CarSet);
}

// Returns the direction of the road at the player's car.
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
  FillPools();
}

void CivilianTrafficManager::FillPools() {
  constexpr int poolSizeFactor = 10;  // the pools hold this many times the maximum number of cars, since types are random
  for (const CivilianCarSpawnData& spawnData : CarSet) {
    if (!spawnData.Car) continue;
    const float shareOfType = float(spawnData.Rarity) / float(SumOfRarities());
    int count = int(std::ceil(shareOfType * float(SpawnDensity * poolSizeFactor)));
    if (Assets::HasApplicationHadMemoryWarning()) count /= 2;

    std::deque<Car>& pool = mCarPools[spawnData.Car];
    while (int(pool.size()) < count) pool.push_back(CreateCar(spawnData.Car));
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

// Returns the distance to the nearest point between the line's ends.
static float DistanceToLine(Vector3 position, Vector3 from, Vector3 to) {
  const Vector3 line = to - from;
  const float squaredLength = engine::SqrMagnitude(line);
  const float fraction = squaredLength > 0 ? engine::Clamp01(Dot(position - from, line) / squaredLength) : 0;
  return engine::Distance(position, from + line * fraction);
}

void CivilianTrafficManager::ClearPath(Vector3 from, Vector3 to, float radius, ClearPathOptions options) {
  for (const Car& car : std::vector<Car>(mActiveCars)) {  // a copy, since ReleaseCar changes the list
    if (options.onlyInvisible && car->IsVisible()) continue;
    if (DistanceToLine(PositionOf(*car), from, to) < radius) ReleaseCar(car);
  }
}

static bool IsLeftBehind(const CivilianCar& car, const DriftCar& player) {
  constexpr float minDistance = 150;  // m along the road
  const Vector3 offset = PositionOf(car) - PositionOf(player);
  const bool isBehindPlayer = Dot(offset, player.object->Transform()->Forward()) < 0;
  return isBehindPlayer && Dot(offset, TrackDirection(player)) < -minDistance;
}

void CivilianTrafficManager::ReleaseUnneededCars() {
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  for (const Car& car : std::vector<Car>(mActiveCars)) {  // a copy, since ReleaseCar changes the list
    // Visible cars stay, since cutscenes may look back.
    const bool isUnneeded = player && !car->IsVisible() && IsLeftBehind(*car, *player);
    if (car->IsDead() || isUnneeded) ReleaseCar(car);
  }
}

// ---- each frame

void CivilianTrafficManager::EachFrame() {
  if (!mInitialized) return;
  if (DynamicSpawning) SpawnDynamically();
  ReleaseUnneededCars();
}

void CivilianTrafficManager::SpawnDynamically() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->Level() || !GameEngine::PlayerCar()) return;
  if (race->IsDailyDistanceMode()) {
    mRampTimer += Timers::GameDT();
    UpdateDailyRamp();
  }
  UpdateSpawnFrequency();

  mSpawnTimer -= Timers::GameDT() * mSpawnFrequencyMultiplier;
  if (mSpawnTimer >= 0 || SpawnCountPerSecond <= 0 || mSpawnRoutine) return;
  mSpawnTimer = 1 / SpawnCountPerSecond;
  if (int(mActiveCars.size()) < SpawnDensity) mSpawnRoutine = StartRoutine(SpawnAhead());
}

// In daily distance races, the traffic grows heavier.
void CivilianTrafficManager::UpdateDailyRamp() {
  constexpr float rampDuration = 90;                 // s
  constexpr int startDensity = 10, endDensity = 20;  // maximum number of cars
  constexpr float startRate = .75f, endRate = 2;     // cars per second
  const float progress = engine::Clamp01(mRampTimer / rampDuration);
  SpawnDensity = startDensity + int(progress * float(endDensity - startDensity));
  SpawnCountPerSecond = engine::Lerp(startRate, endRate, progress);
}

// Returns the average of DailyEndlessTrafficDensityP on the player's piece of track and the next two; 1 outside of all pieces.
static float TrafficDensityAhead(const TrackManager& track) {
  constexpr ptrdiff_t averagedPieces = 3;
  const auto& pieces = track.ActiveTrackPieces();
  const float z = GameEngine::CarPosition().z;  // identifies the player's piece, since all tracks lead towards +z
  const auto current =
      std::ranges::find_if(pieces, [&](auto& piece) { return piece->Entrance->Position().z < z && z < piece->Exit->Position().z; });
  if (current == pieces.end()) return 1;

  const auto end = current + std::min(averagedPieces, pieces.end() - current);
  float sum = 0;
  for (auto piece = current; piece != end; ++piece) sum += (*piece)->DailyEndlessTrafficDensityP;
  return sum / float(end - current);
}

void CivilianTrafficManager::UpdateSpawnFrequency() {
  constexpr float interval = 1.13f;  // s
  mSpawnFrequencyTimer -= Timers::GameDT();
  Ref<TrackManager> track = GameEngine::Instance()->Level()->trackManager;
  if (mSpawnFrequencyTimer >= 0 || !track) return;
  mSpawnFrequencyTimer = interval;
  mSpawnFrequencyMultiplier = TrafficDensityAhead(*track);
}

// ---- position of the next car

// Returns true if a traffic car that starts at this node would be near the finish line or beyond it when the player reaches it. The
// first racer beyond the line would ram it, and the wreck would fly through the view of the others.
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

// Returns false at the ends of the road and at road blocks.
static bool IsOnOpenRoad(const TrafficNode& node) { return node.nextNode && node.prevNode && !node.RoadBlock; }

static bool IsInSpawnRange(const TrafficNode& node, const DriftCar& player, Vector3 trackDirection) {
  constexpr float minDistance = 500, maxDistance = 800;  // m from the player
  constexpr float minDistanceAhead = 250;                // m in the direction of the road
  const Vector3 offset = PositionOf(node) - PositionOf(player);
  const float distance = engine::Magnitude(offset);
  return Dot(offset, trackDirection) > minDistanceAhead && distance > minDistance && distance <= maxDistance;
}

bool CivilianTrafficManager::IsFree(const TrafficNode& node) const {
  constexpr float minSpacing = 50;  // m between cars
  return std::ranges::none_of(
      mActiveCars, [&](const Car& car) { return engine::Distance(PositionOf(*car), PositionOf(node)) < minSpacing; });
}

engine::Routine CivilianTrafficManager::SpawnAhead() {
  constexpr int nodesPerFrame = 6;  // spreads the search over several frames
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  const Vector3 trackDirection = TrackDirection(*player);

  // A copy with references, since nodes may be added and destroyed during the search.
  const std::vector<Ref<TrafficNode>> nodes(TrafficNode::AllNodes.begin(), TrafficNode::AllNodes.end());
  std::vector<Ref<TrafficNode>> candidates;
  int checkedNodes = 0;  // only counts nodes in range
  for (const Ref<TrafficNode>& node : nodes) {
    if (!player) co_return;
    if (!node || !IsOnOpenRoad(*node) || !IsInSpawnRange(*node, *player, trackDirection)) continue;
    if (IsFree(*node) && node->AllowsSpawn() && !WouldBeBeyondFinish(*node)) candidates.push_back(node);
    ++checkedNodes;
    if (checkedNodes % nodesPerFrame == 0) co_await engine::EndOfFrame();
  }

  std::erase_if(candidates, [](auto& node) { return !node; });  // nodes that were destroyed during the search
  if (!candidates.empty()) SpawnAt(*candidates[RandomNorv::Range(0, int(candidates.size()))]);
}

void CivilianTrafficManager::SpawnAt(const TrafficNode& node) {
  constexpr float searchHeight = 5;  // m above the node from which the ground is searched
  int lane = 0;
  Vector3 position = node.GetRandomSpawnPoint(lane);
  Ref<LevelController> level = GameEngine::Instance()->Level();
  if (!level || !level->TryGetGroundHeightAt(position, position.y, {.heightOffset = searchHeight})) return;
  if (Car car = AcquireCar()) car->Initialize(GetNextId(), node, lane, position);
}
