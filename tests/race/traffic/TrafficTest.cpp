// Where and when traffic cars appear and disappear.
#include "content/tracks/PieceModel.h"
#include "engine/device/Device.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/track/FilledWhenNear.h"
#include "game/race/track/TrackManager.h"
#include "tests/World.h"
#include "tests/race/TrackPlace.h"
#include "tests/race/WholeRace.h"
#include "tests/race/traffic/Street.h"
#include "toolkit/assets/Assets.h"

using namespace engine;
using namespace KovraEngine;

using TrafficCars = std::vector<Ref<CivilianCar>>;

// ---- ahead of the player

static void ExpectInLaneNearPlayer(const CivilianCar& car, const Street& street) {
  constexpr float maxBehind = 160, maxAhead = 830;  // m
  const Vector3 position = PositionOf(car);
  EXPECT_GT(position.z, street.Position().z - maxBehind);
  EXPECT_LT(position.z, street.Position().z + maxAhead);
  EXPECT_FALSE(car.IsCrashed());
  // Each side has two lanes, laneOffset to the left and right of its middle.
  const float distanceFromMiddleOfSide = std::abs(std::abs(position.x) - Street::sideX);
  EXPECT_NEAR(distanceFromMiddleOfSide, Street::laneOffset, .3f) << "the car isn't in its lane";
}

// Starts traffic of up to six cars, which appear quickly.
static void StartTraffic(CivilianTrafficManager& traffic) {
  traffic.object->SetActive(true);
  traffic.SpawnDensity = 6;
  traffic.SpawnCountPerSecond = 2;
  traffic.Initialize();
}

// Lets the player drive on for a moment, at 60 m/s between the two directions of the traffic.
static void DriveOn(Street& street) {
  street.PlacePlayer(0, street.Position().z, 60);
  street.Run(.9f);
}

// Drives for 40 s, and checks that cars appear ahead, stay in their lanes, and are replaced when they are left behind.
static void ExpectTraffic(Street& street) {
  const CivilianTrafficManager& traffic = street.Traffic();
  std::set<int> ids;
  size_t maxCars = 0;
  for (int i = 0; i < 40; ++i) {
    DriveOn(street);
    maxCars = std::max(maxCars, traffic.ActiveCars().size());
    for (const Ref<CivilianCar>& car : traffic.ActiveCars()) {
      ExpectInLaneNearPlayer(*car, street);
      const bool isNew = ids.insert(car->Id()).second;
      if (isNew) {
        EXPECT_GT(PositionOf(*car).z, street.Position().z + 400) << "the car appeared within view of the player";
      }
    }
  }
  EXPECT_EQ(maxCars, size_t(traffic.SpawnDensity));
  EXPECT_GT(ids.size(), 12u) << "cars that were left behind aren't replaced";
}

TEST(Traffic, FillsTheLanesAheadOfThePlayer) {
  Street street;
  StartTraffic(street.Traffic());
  ExpectTraffic(street);
}

TEST(Traffic, StartsAgainInTheNextRace) {
  Street street;
  CivilianTrafficManager& traffic = street.Traffic();
  StartTraffic(traffic);
  street.RunUntil([&] { return !traffic.ActiveCars().empty(); });
  ASSERT_FALSE(traffic.ActiveCars().empty());
  traffic.Shutdown();
  EXPECT_TRUE(traffic.ActiveCars().empty());

  StartTraffic(traffic);
  ExpectTraffic(street);
}

TEST(Traffic, ConsistsOfDifferentCars) {
  Street street;
  CivilianTrafficManager& traffic = street.Traffic();
  StartTraffic(traffic);
  std::set<std::string> types, paints;
  for (int i = 0; i < 40; ++i) {
    DriveOn(street);
    for (const Ref<CivilianCar>& car : traffic.ActiveCars()) {
      types.insert(car->object->name);
      paints.insert(testing::PrintToString(car->m_Paint.at(0)->GetPropertyBlock().GetVector("_MainColor")));
    }
  }
  EXPECT_GT(types.size(), 3u);
  EXPECT_GT(paints.size(), 3u);
}

TEST(Traffic, CanBeClearedOnOneSideOfTheRoad) {
  Street street;
  CivilianTrafficManager& traffic = street.Traffic();
  traffic.object->SetActive(true);
  traffic.Initialize();
  const auto carsOnOwnSide = [&] {
    return std::ranges::count_if(traffic.ActiveCars(), [](const Ref<CivilianCar>& car) { return PositionOf(*car).x > 0; });
  };
  street.RunUntil([&] { return carsOnOwnSide() >= 2; }, /*limit=*/30);
  ASSERT_GE(carsOnOwnSide(), 2);

  const auto carsOnOtherSide = int(traffic.ActiveCars().size()) - carsOnOwnSide();
  traffic.ClearPath({Street::sideX, 0, -200}, {Street::sideX, 0, 900}, /*radius=*/4);
  EXPECT_EQ(carsOnOwnSide(), 0);
  EXPECT_EQ(int(traffic.ActiveCars().size()), carsOnOtherSide);
}

TEST(Traffic, CanBeClearedAroundAPoint) {
  Street street;
  CivilianTrafficManager& traffic = street.Traffic();
  StartTraffic(traffic);
  street.RunUntil([&] { return !traffic.ActiveCars().empty(); });
  ASSERT_FALSE(traffic.ActiveCars().empty());
  traffic.ClearPath(Vector3Zero, Vector3Zero, /*radius=*/2000);
  EXPECT_TRUE(traffic.ActiveCars().empty());
}

TEST(Traffic, KeepsHalfAsManyCarsAfterAMemoryWarning) {
  constexpr int maxCars = 8;
  const auto poolSize = [](bool isMemoryLow) {
    Reset();
    Street street;
    world::Make<Assets>();
    if (isMemoryLow) Device::LowMemory();
    CivilianTrafficManager& traffic = street.Traffic();
    const size_t otherObjects = traffic.object->Children().size();
    traffic.SpawnDensity = maxCars;
    traffic.Initialize();
    return int(traffic.object->Children().size() - otherObjects);
  };
  const int usualSize = poolSize(/*isMemoryLow=*/false);
  EXPECT_GE(usualSize, 10 * maxCars);                             // the pools hold ten cars for each that may drive
  EXPECT_NEAR(poolSize(/*isMemoryLow=*/true), usualSize / 2, 3);  // the number of each type is rounded down
}

TEST(Traffic, GrowsHeavierInDailyRaces) {
  Street street;
  DGameMode mode;
  street.rules.gameMode = &mode;
  street.rules.isEndless = true;
  street.rules.raceMode = DRace::eRaceMode::Distance;
  street.race->AddTime(100);
  CivilianTrafficManager& traffic = street.Traffic();
  traffic.object->SetActive(true);
  traffic.Initialize();
  EXPECT_EQ(traffic.SpawnDensity, 10);
  street.Run(45, /*frameTime=*/.05f);
  EXPECT_NEAR(traffic.SpawnDensity, 15, 1);  // the density rises from 10 to 20 within 90 s
}

// ---- on the roads of the game

// Returns how far a position is to the right of the road's centre line, in m.
static float OffsetFromCenterLine(const content::Piece& road, const Vector3& position) {
  float nearest = 0;
  for (float z = 0; z < road.length; ++z)
    if (Distance(road.PositionAt(z, 0), position) < Distance(road.PositionAt(nearest, 0), position)) nearest = z;
  const Vector3 center = road.PositionAt(nearest, 0);
  const Vector3 right = road.PositionAt(nearest, 1) - center;
  return Dot(position - center, right);
}

// Returns whether the car drives on the left half of the road, as seen in its own direction.
static bool IsOnWrongSide(const CivilianCar& car, const TrackPiece& piece, bool isOncoming) {
  const Vector3 position = piece.object->Transform()->InverseTransformPoint(PositionOf(car));
  const bool isOnLeft = OffsetFromCenterLine(content::LoadPiece(ModelNameOf(piece)), position) < 0;
  return isOnLeft != isOncoming;
}

TEST(Traffic, DrivesOnTheRightIfTheRaceHasTraffic) {
  for (const int maxCars : {0, 8}) {
    SCOPED_TRACE(maxCars);
    Reset();
    WholeRace whole({.rivals = 0});
    whole.rules.civilianMax = maxCars;
    whole.rules.civilianFreqMin = 4;
    whole.Start();
    int ownDirection = 0, oncoming = 0, onWrongSide = 0;
    for (int second = 0; second < 15; ++second) {
      world::Play(1);
      for (const Ref<CivilianCar>& car : whole.race->Traffic()->ActiveCars()) {
        const Ref<TrackPiece> piece = whole.race->Level()->trackManager->GetTrackPieceUnderObject(car->object);
        if (!piece || car->IsCrashed()) continue;
        const bool isOncoming = car->object->Transform()->Forward().z < 0;  // all roads lead in the direction of +z
        if (isOncoming) ++oncoming;
        else ++ownDirection;
        if (IsOnWrongSide(*car, *piece, isOncoming)) ++onWrongSide;
      }
    }
    const bool hasTraffic = ownDirection > 0 && oncoming > 0;
    EXPECT_EQ(hasTraffic, maxCars > 0);
    EXPECT_LE(onWrongSide * 10, ownDirection + oncoming);  // at most a tenth, which have swerved in panic
  }
}

static constexpr float halfCarWidth = 1.2f;  // m

// Returns the positions of all cars that can be parked on the piece.
static std::vector<Vector3> ParkedCars(SceneObject& piece) {
  std::vector<Vector3> positions;  // the cars themselves appear only when the player comes near
  for (const Ref<FilledWhenNear>& choice : piece.All<FilledWhenNear>(Scope::Descendants, Inactive::Include))
    for (const auto& thing : choice->things)
      if (thing.path.starts_with("Vehicle/Parked")) positions.push_back(thing.position);
  return positions;
}

static bool IsWallBetween(Vector3 from, Vector3 to) {
  constexpr float height = .6f;  // m
  const Vector3 up = Vector3Up * height;
  const Vector3 right = Normalized(Cross(Vector3Up, to - from)) * halfCarWidth;
  return Physics::Linecast(from - right + up, to - right + up, LayerMasks::EngineWall) ||
      Physics::Linecast(from + right + up, to + right + up, LayerMasks::EngineWall);
}

static float DistanceToSegment(Vector3 position, Vector3 from, Vector3 to) {
  const float fraction = Clamp01(Dot(position - from, to - from) / SqrMagnitude(to - from));
  return Distance(position, Lerp(from, to, fraction));
}

// Checks the lanes of a piece of road. Returns the number of checked sections: one for each lane between two nodes.
static int ExpectClearLanes(SceneObject& piece, const std::vector<Vector3>& parkedCars) {
  int sectionCount = 0;
  for (const Ref<TrafficNode>& node : piece.All<TrafficNode>(Scope::Descendants))
    for (int lane = 0; node->nextNode && lane < node->lanes; ++lane) {
      ++sectionCount;
      const Vector3 from = node->GetLanePosition(lane), to = node->nextNode->GetLanePosition(lane);
      EXPECT_FALSE(IsWallBetween(from, to)) << "in lane " << lane << " from x = " << from.x << ", z = " << from.z;
      for (const Vector3& parkedCar : parkedCars)
        EXPECT_GT(DistanceToSegment(parkedCar, from, to), 2 * halfCarWidth) << "in lane " << lane;
    }
  return sectionCount;
}

TEST(Traffic, LanesAreClearOfWallsAndParkedCars) {
  using enum content::Shape;
  int sectionCount = 0, parkedCount = 0;
  for (const content::AreaInfo& area : content::Areas())
    for (const content::Shape shape : {Straight, S, Fork, Chicane, Leap}) {
      if (!content::CanBeIn(area.area, shape)) continue;
      const std::string name = content::PieceName(area.area, shape, /*variant=*/2);
      SCOPED_TRACE(name);
      const Ref<SceneObject> piece = Resources::Load<TrackPiece>(TrackManager::getFullPath(name))->object->Copy();
      world::Frames();
      const std::vector<Vector3> parkedCars = ParkedCars(*piece);
      parkedCount += int(parkedCars.size());
      sectionCount += ExpectClearLanes(*piece, parkedCars);
      piece->Destroy();
    }
  EXPECT_GT(sectionCount, 1000);
  EXPECT_GT(parkedCount, 50);
}

// ---- after the finish

static void StartWithMuchTraffic(WholeRace& whole) {
  whole.rules.civilianMax = 20;
  whole.rules.civilianFreqMin = 8;
  whole.Start();
}

// At the end of a race, the traffic ahead disappears, since it would drive through the final cinematic. Cars only disappear while
// the player can't see them.
struct TrafficAfterFinish : testing::TestWithParam<ENGINESTATE> {};
TEST_P(TrafficAfterFinish, DisappearsOutOfView) {
  WholeRace whole({.rivals = 0});
  StartWithMuchTraffic(whole);
  const auto carsAhead = [&] {
    return std::ranges::count_if(whole.race->Traffic()->ActiveCars(), [&](const Ref<CivilianCar>& car) {
      const float lead = PositionOf(*car).z - PositionOf(whole.Player()).z;
      return car->object->IsActive() && lead > 20 && lead < 250;  // m; cars beside the player are visible, and therefore stay
    });
  };
  ASSERT_TRUE(whole.PlayUntil([&] { return carsAhead() >= 3; }, 30));

  for (int frame = 0; frame < 60; ++frame) {
    TrafficCars visibleCars = whole.race->Traffic()->ActiveCars();
    std::erase_if(visibleCars, [](const Ref<CivilianCar>& car) { return !car->IsVisible() || car->IsCrashed(); });
    if (frame == 0) whole.race->SetEngineState(GetParam());
    world::Frames(1, 1 / 60.);
    for (const Ref<CivilianCar>& car : visibleCars)
      EXPECT_TRUE(car->object->IsActive() || !car->IsVisible()) << "a visible car disappeared in frame " << frame;
  }
  EXPECT_EQ(carsAhead(), 0);
}
INSTANTIATE_TEST_SUITE_P(WonOrLost, TrafficAfterFinish, testing::Values(ENGINESTATE::wonLevel, ENGINESTATE::lostLevel));

TEST(Traffic, WrecksAboveTheWinnerDisappear) {
  WholeRace whole({.rivals = 0});
  StartWithMuchTraffic(whole);
  const TrafficCars& cars = whole.race->Traffic()->ActiveCars();
  ASSERT_TRUE(whole.PlayUntil([&] { return !cars.empty(); }, 30));
  const Ref<CivilianCar> wreck = cars.front();
  wreck->SendFlyingB(/*torqueMultiplier=*/1);
  wreck->object->Transform()->SetPosition(PositionOf(whole.Player()) + Vector3(-1, 2.5f, 0));
  wreck->RB()->SetVelocity(whole.Player().Handling()->velocity());
  world::Frames(2, 1 / 60.);  // the wreck is in the picture when the race ends
  whole.race->SetEngineState(ENGINESTATE::wonLevel);
  world::Play(.3);
  EXPECT_FALSE(wreck->object->IsActive());
}
