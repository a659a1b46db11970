#include <gmock/gmock.h>
#include "content/tracks/PieceTemplates.h"
#include "engine/device/Device.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Quality.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/TrackMarkers.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/race/traffic/CivilianRoadBlock.h"
#include "game/race/traffic/CivilianTrafficManager.h"
#include "game/race/traffic/TrafficNode.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"
#include "tests/race/WholeRace.h"
#include "toolkit/assets/Assets.h"
using namespace engine;
using namespace KovraEngine;

namespace {

// A straight road with two lanes of 3 m in each direction, and the player's car.
struct Street : RaceBench {
  std::vector<Ref<TrafficNode>> lanes[2];  // nodes in the direction of the race, and of oncoming traffic
  explicit Street(const std::string& car = "skylineR34") {
    AddRoad(6000);
    for (bool oncoming : {false, true}) {
      for (float z = 0; z <= 5600; z += 40) {
        auto node = SceneObject::Create("node", level->object)->Add<TrafficNode>();
        node->object->Transform()->SetPositionAndRotation({oncoming ? -5 : 5, 0, z}, AngleAxis(oncoming ? 180 : 0, Vector3Up));
        node->width = 3;
        node->IsOncoming = oncoming;
        lanes[oncoming].push_back(node);
      }
      if (oncoming) std::ranges::reverse(lanes[1]);
      for (size_t i = 1; i < lanes[oncoming].size(); ++i) {
        lanes[oncoming][i]->prevNode = lanes[oncoming][i - 1];
        lanes[oncoming][i - 1]->nextNode = lanes[oncoming][i];
      }
    }
    // Otherwise a hint would stop time, since this player never boosts.
    Storage::User().TutorialData().SetTutorialComplete(Tutorial::Hint_Boost);
    AddPlayer(car);
  }
  Ref<CivilianCar> AddCivilian(const TrafficNode& node, int lane, const std::string& kind = "Hatch") {
    Ref<CivilianCar> car =
        Resources::Load<CivilianCar>("Vehicle/Civilian/" + kind)->object->Copy(level->object)->Get<CivilianCar>();
    car->ResetState();
    car->Initialize(7, node, lane, node.GetLanePosition(lane));
    return car;
  }
};

}  // namespace

TEST(Traffic, FillsTheLanesAheadOfThePlayer) {
  Street street;
  CivilianTrafficManager& traffic = *street.race->object->Get<CivilianTrafficManager>(Scope::Descendants, Inactive::Include);
  traffic.object->SetActive(true);
  for (int race = 0; race < 2; ++race) {  // the second race has the same controller
    SCOPED_TRACE(race);
    traffic.SpawnDensity = 6;
    traffic.SpawnCountPerSecond = 2;
    traffic.Initialize();
    street.player->RespawnAt(Vector3Zero, {1, 0, 0, 0});
    std::set<int> ids;
    std::set<std::string> kinds, paints;
    size_t maxCars = 0;
    for (int second = 0; second < 40; ++second) {
      street.SetSpeed(60);
      street.player->RespawnAt({0, 0, street.Position().z}, {1, 0, 0, 0});  // between the two directions
      street.SetSpeed(60);
      street.Run(.8f);
      maxCars = std::max(maxCars, traffic.ActiveCars().size());
      for (const Ref<CivilianCar>& car : traffic.ActiveCars()) {
        const Vector3 position = PositionOf(*car);
        if (ids.insert(car->Id()).second) {
          EXPECT_GT(position.z, street.Position().z + 400) << "the car appeared within view of the player";
        }
        kinds.insert(car->object->name);
        paints.insert(testing::PrintToString(car->m_Paint.at(0)->GetPropertyBlock().GetVector("_MainColor")));
        EXPECT_GT(position.z, street.Position().z - 160);
        EXPECT_LT(position.z, street.Position().z + 830);
        EXPECT_FALSE(car->IsCrashed());
        EXPECT_NEAR(std::abs(std::abs(position.x) - 5), 1.5f, .3f) << "the car isn't in its lane";
      }
    }
    EXPECT_EQ(maxCars, 6u);
    EXPECT_GT(ids.size(), 12u);  // cars that were left behind are replaced
    EXPECT_GT(kinds.size(), 3u);
    EXPECT_GT(paints.size(), 3u);
    const float z = street.Position().z;
    traffic.ClearPath({5, 0, z - 200}, {5, 0, z + 900}, 4);  // removes the cars on one side of the road
    for (const Ref<CivilianCar>& car : traffic.ActiveCars()) EXPECT_LT(PositionOf(*car).x, 0);
    traffic.Shutdown();
    EXPECT_TRUE(traffic.ActiveCars().empty());
  }
}

// Returns how far a place is to the right of the road's centre line, in m.
static float Aside(const content::Piece& road, const Vector3& place) {
  float nearest = 0;
  for (float z = 0; z < road.length; ++z)
    if (Distance(road.PositionAt(z, 0), place) < Distance(road.PositionAt(nearest, 0), place)) nearest = z;
  return Dot(place - road.PositionAt(nearest, 0), road.PositionAt(nearest, 1) - road.PositionAt(nearest, 0));
}

TEST(Traffic, ComesAsTheRaceAsksForItEachCarOnItsSide) {
  for (const int most : {0, 8}) {
    SCOPED_TRACE(most);
    Reset();
    WholeRace whole({.rivals = 0});
    whole.rules.civilianMax = most;
    whole.rules.civilianFreqMin = 4;
    whole.Start();
    int seen[2]{}, astray = 0;  // astray: cars on the wrong side of the road; a few may have panicked
    for (int second = 0; second < 15; ++second) {
      world::Play(1);
      for (const Ref<CivilianCar>& car : whole.race->Traffic()->ActiveCars()) {
        const Ref<TrackPiece> piece = whole.race->Level()->trackManager->GetTrackPieceUnderObject(car->object);
        if (!piece || car->IsCrashed()) continue;
        const Vector3 place = piece->object->Transform()->InverseTransformPoint(PositionOf(*car));
        const std::string& name = piece->object->name;
        const float aside = Aside(content::ModelOf(name.substr(0, name.find('('))), place);
        // All roads lead in the direction of +z.
        const bool isOncoming = car->object->Transform()->Forward().z < 0;
        ++seen[isOncoming];
        if ((aside < 0) != isOncoming) ++astray;
      }
    }
    EXPECT_EQ(seen[0] > 0 && seen[1] > 0, most > 0);
    EXPECT_LE(astray * 10, seen[0] + seen[1]);
  }
}

// After the finish, the traffic ahead disappears, but no car does so in view of the player.
struct TrafficBehindFinish : testing::TestWithParam<ENGINESTATE> {};
TEST_P(TrafficBehindFinish, SpoilsNoFilm) {
  WholeRace whole({.rivals = 0});
  whole.rules.civilianMax = 20;
  whole.rules.civilianFreqMin = 8;
  whole.Start();
  const auto ahead = [&] {
    return std::ranges::count_if(whole.race->Traffic()->ActiveCars(), [&](const Ref<CivilianCar>& car) {
      const float lead = PositionOf(*car).z - PositionOf(whole.Player()).z;
      return car->object->IsActive() && lead > 20 && lead < 250;  // m; cars beside the player are visible, and therefore stay
    });
  };
  for (int second = 0; second < 30 && ahead() < 3; ++second) world::Play(1);
  ASSERT_GE(ahead(), 3);
  for (int frame = 0; frame < 60; ++frame) {
    std::vector<Ref<CivilianCar>> seen = whole.race->Traffic()->ActiveCars();
    std::erase_if(seen, [](const Ref<CivilianCar>& car) { return !car->IsVisible() || car->IsCrashed(); });
    if (frame == 0) whole.race->SetEngineState(GetParam());
    world::Frames(1, 1 / 60.);
    for (const Ref<CivilianCar>& car : seen)
      EXPECT_TRUE(car->object->IsActive() || !car->IsVisible()) << "a visible car disappeared in frame " << frame;
  }
  EXPECT_EQ(ahead(), 0);
}
INSTANTIATE_TEST_SUITE_P(OfWhoWinsAndLoses, TrafficBehindFinish, testing::Values(ENGINESTATE::wonLevel, ENGINESTATE::lostLevel));

TEST(Traffic, NoWreckHangsOverTheWinner) {
  WholeRace whole({.rivals = 0});
  whole.rules.civilianMax = 20;
  whole.rules.civilianFreqMin = 8;
  whole.Start();
  const std::vector<Ref<CivilianCar>>& traffic = whole.race->Traffic()->ActiveCars();
  for (int second = 0; second < 30 && traffic.empty(); ++second) world::Play(1);
  ASSERT_FALSE(traffic.empty());
  const Ref<CivilianCar> wreck = traffic.front();
  wreck->SendFlyingB(1);
  wreck->object->Transform()->SetPosition(PositionOf(whole.Player()) + Vector3(-1, 2.5f, 0));
  wreck->RB()->SetVelocity(whole.Player().Handling()->velocity());
  world::Frames(2, 1 / 60.);  // the wreck is in the picture when the race ends
  whole.race->SetEngineState(ENGINESTATE::wonLevel);
  world::Play(.3);
  EXPECT_FALSE(wreck->object->IsActive());
}

// Otherwise traffic cars would crash behind every bend.
TEST(Traffic, HasLanesClearOfWallsAndOfWhoHasParked) {
  constexpr float halfCar = 1.2f, low = .6f;  // m
  int lanes = 0, parked = 0;
  for (const content::AreaInfo& area : content::Areas())
    for (const auto shape :
        {content::Shape::Straight, content::Shape::S, content::Shape::Fork, content::Shape::Chicane, content::Shape::Leap}) {
      if (!content::CanBeIn(area.area, shape)) continue;
      const std::string name = content::PieceName(area.area, shape, 1);
      const Ref<SceneObject> piece = Resources::Load<TrackPiece>(TrackManager::getFullPath(name))->object->Copy();
      world::Frames();
      std::vector<Vector3> standing;
      for (const Ref<FilledWhenNear>& choice : piece->All<FilledWhenNear>(Scope::Descendants, Inactive::Include))
        for (const auto& thing : choice->things)
          if (thing.path.starts_with("Vehicle/Parked")) standing.push_back(thing.place);
      parked += int(standing.size());
      for (const Ref<TrafficNode>& node : piece->All<TrafficNode>(Scope::Descendants))
        for (int lane = 0; node->nextNode && lane < node->lanes; ++lane) {
          ++lanes;
          const Vector3 from = node->GetLanePosition(lane), way = node->nextNode->GetLanePosition(lane) - from;
          const Vector3 aside = Normalized(Cross(Vector3Up, way)) * halfCar;
          for (const Vector3& side : {-aside, aside})
            EXPECT_FALSE(Physics::Raycast(from + side + Vector3Up * low, way, Magnitude(way), LayerMasks::EngineWall))
                << name << " lane " << lane << testing::PrintToString(std::array{from.x, from.z});
          for (const Vector3& place : standing) {
            const Vector3 nearest = from + way * Clamp01(Dot(place - from, way) / SqrMagnitude(way));
            EXPECT_GT(Distance(place, nearest), 2 * halfCar) << name << " lane " << lane;
          }
        }
      piece->Destroy();
    }
  EXPECT_GT(lanes, 1000);
  EXPECT_GT(parked, 50);
}

TEST(Traffic, KeepsHalfAsManyCarsWhereMemoryWasShort) {
  size_t kept[2];
  for (bool isShort : {false, true}) {
    Reset();
    Street street;
    world::Make<Assets>();
    if (isShort) Device::LowMemory();
    CivilianTrafficManager& traffic = *street.race->object->Get<CivilianTrafficManager>(Scope::Descendants, Inactive::Include);
    const size_t others = traffic.object->Children().size();
    traffic.SpawnDensity = 8;
    traffic.Initialize();
    kept[isShort] = traffic.object->Children().size() - others;
  }
  EXPECT_GE(kept[0], 80u);
  EXPECT_NEAR(double(kept[1]), double(kept[0]) / 2, 3);  // the number of each type is rounded down
}

TEST(Traffic, HurtsTheSameAtAnyFrameRate) {
  std::vector<float> harm;
  for (float rate : {30.f, 144.f}) {
    Reset();
    Street street;
    Ref<CivilianCar> car = street.AddCivilian(*street.lanes[0][2], 0);
    street.player->RespawnAt({3.5f, 0, 50}, {1, 0, 0, 0});
    street.SetSpeed(50);
    street.Run(2, 1 / rate);
    EXPECT_TRUE(car->IsCrashed());
    harm.push_back(100 - street.player->Health());
  }
  EXPECT_GT(harm[0], 1);
  EXPECT_NEAR(harm[1], harm[0], .1f * harm[0]);
}

TEST(Traffic, OnePassIsOneCloseCallAndFillsTheBoost) {
  for (const float x : {1.f, 6.f}) {  // passes the traffic car on its left, then on its right
    SCOPED_TRACE(x);
    Reset();
    Street street;
    street.AddCivilian(*street.lanes[0][3], 0);
    street.player->RespawnAt({x, 0, 40}, {1, 0, 0, 0});
    street.SetSpeed(50);
    const Row<DStatsTracking> ofPasses = Data_Gameplay::StatsTracking().CloseCalls();
    int told = 0;
    const Subscription subscription =
        GameEngine::StatsTracking().StatChangeNotified.Add([&](Row<DStatsTracking> stat, float) { told += stat == ofPasses; });
    const auto passes = [&] { return GameEngine::StatsTracking().GetStat(ofPasses); };
    float before = 0;
    street.RunUntil([&] {
      if (!passes()) before = street.Handling().BoostMeter();
      return passes() > 0;
    });
    EXPECT_GT(street.Handling().BoostMeter(), before + .05f);
    street.Run(2);
    EXPECT_EQ(passes(), 1);
    EXPECT_EQ(told, 1);
  }
}

TEST(Traffic, IsThrownAboutByWhoHitsIt) {
  Street street;
  Ref<CivilianCar> car = street.AddCivilian(*street.lanes[0][2], 0);
  street.player->RespawnAt({3.5f, 0, 40}, {1, 0, 0, 0});
  street.SetSpeed(50);
  const Transform &rig = *street.race->Camera()->object->Transform(), &eye = *street.race->Camera()->Camera()->object->Transform();
  street.RunUntil([&] { return car->IsCrashed(); }, 5);
  ASSERT_TRUE(car->IsCrashed());
  float jolt = 0;  // degrees
  for (int frame = 0; frame < 60; ++frame) {
    street.Run(1 / 60.f);
    jolt = std::max(jolt, Angle(eye.Rotation(), rig.Rotation()));
  }
  EXPECT_GT(jolt, .7f);
  EXPECT_GT(Magnitude(car->RB()->Velocity()), 3);
  car->ResetState();  // reused, as from the pool
  car->Initialize(8, *street.lanes[0][10], 1, street.lanes[0][10]->GetLanePosition(1));
  street.Run(3);
  EXPECT_FALSE(car->IsCrashed());
  EXPECT_FALSE(car->IsDead());
  EXPECT_GT(PositionOf(*car).z, 420);
  EXPECT_GT(car->object->Transform()->Up().y, .99f);
  const Vector3 before = PositionOf(*car);
  car->SendFlying({4, 0, 0}, 1, 6);  // as the traffic tool does
  street.Run(.3f);
  EXPECT_TRUE(car->IsCrashed());
  EXPECT_GT(PositionOf(*car).y, before.y + .7f);
  EXPECT_GT(PositionOf(*car).x, before.x + 1.5f);
}

TEST(Traffic, DoesNotRollOverBecauseItDidInItsLastUse) {
  Street street;
  const TrafficNode& node = *street.lanes[0][2];
  const Ref<CivilianCar> car = street.AddCivilian(node, 0);
  car->SendFlyingB(1);
  car->ResetState();
  car->Initialize(8, node, 0, node.GetLanePosition(0));
  car->SendFlying(Vector3Zero, 1, 0);
  car->RB()->SetVelocity({8, 0, 0});  // slides sideways
  float upright = 1;
  street.RunUntil([&] { return upright = std::min(upright, car->object->Transform()->Up().y), false; }, 2);
  EXPECT_GT(upright, .9f);
}

TEST(Traffic, HardlySlowsAMuscleCarDown) {
  float kept[2];  // share of the speed that remains
  for (const bool isMuscle : {false, true}) {
    Reset();
    Street street(isMuscle ? "gtx" : "skylineR34");
    const Ref<CivilianCar> car = street.AddCivilian(*street.lanes[0][2], 0);
    street.player->RespawnAt({3.5f, 0, 40}, {1, 0, 0, 0});
    street.SetSpeed(50);
    float before = 0;
    for (float time = 0; time < 5 && !car->IsCrashed(); time += 1 / 60.f) {
      before = street.Handling().VelocityMagnitude();
      street.Run(1 / 60.f);
    }
    street.Run(.1f);
    kept[isMuscle] = street.Handling().VelocityMagnitude() / before;
  }
  EXPECT_GT(kept[1], kept[0] + .05f);
}

TEST(Traffic, DoesNotRideOnTheBonnetOfWhoHitIt) {
  for (const float aside : {-.4f, .3f}) {  // m
    Reset();
    Street street;
    Ref<CivilianCar> car = street.AddCivilian(*street.lanes[0][2], 0);
    street.player->RespawnAt({0, 0, 40}, {1, 0, 0, 0});
    street.SetSpeed(25);
    car->SendFlyingB(0);
    street.Run(.04f);
    street.player->registerCivilianHit(car);
    car->object->Transform()->SetPositionAndRotation(street.Position() + Vector3(aside, .9f, 2.4f), AngleAxis(90, Vector3Up));
    car->RB()->SetVelocity(street.Handling().velocity());
    car->RB()->SetAngularVelocity(Vector3Zero);
    EXPECT_LT(street.RunUntil([&] { return Distance(PositionOf(*car), street.Position()) > 3.5f; }, 3), 1.6f) << aside;
    EXPECT_GT(street.Handling().VelocityMagnitude(), 25);
  }
}

TEST(Traffic, LiesOnTheRoadAfterACrashNotInIt) {
  for (const float speed : {50.f, 85.f}) {
    Reset();
    Street street;
    const Ref<CivilianCar> car = street.AddCivilian(*street.lanes[0][2], 0, "Van");
    street.player->RespawnAt({3.5f, 0, 30}, {1, 0, 0, 0});
    street.SetSpeed(speed);
    ASSERT_LT(street.RunUntil([&] { return car->IsCrashed(); }, 5), 5);
    street.Run(2);
    EXPECT_GT(PositionOf(*car).y, -.4f) << speed;
  }
}

TEST(Traffic, CrashesWithFewerSparksWhereDrawingMustBeCheap) {
  for (const auto& [level, most] : {std::pair(1, 125), {4, 250}}) {
    Quality().level = level;
    Street street;
    Ref<CivilianCar> car = street.AddCivilian(*street.lanes[0][2], 0);
    car->SendFlyingB(0);
    int seen = 0;
    street.RunUntil(
        [&] {
          int now = 0;
          for (const auto& part : car->m_CrashEffect->object->All<ParticleSystem>(Scope::Descendants)) now += part->Count();
          seen = std::max(seen, now);
          return false;
        },
        .3f);
    EXPECT_LE(seen, most);
    EXPECT_GT(seen, most * .8f);
    Reset();
  }
  Quality() = {};
}

TEST(Traffic, StopsForARoadBlock) {
  Street street;
  auto block = SceneObject::Create("block", street.level->object)->Add<CivilianRoadBlock>();
  block->object->Transform()->SetPosition({5, 0, 160});
  block->affectedNodes = {street.lanes[0][4]};
  Ref<CivilianCar> car = street.AddCivilian(*street.lanes[0][1], 0);
  street.Run(15);
  EXPECT_NEAR(160 - PositionOf(*car).z, 11.5f, 3);
  EXPECT_FALSE(car->IsCrashed());
}

TEST(Traffic, WaitsInLineAtARoadBlock) {
  Street street;
  CivilianTrafficManager& traffic = *street.race->object->Get<CivilianTrafficManager>(Scope::Descendants, Inactive::Include);
  traffic.object->SetActive(true);
  auto block = SceneObject::Create("block", street.level->object)->Add<CivilianRoadBlock>();
  block->object->Transform()->SetPosition({5, 0, 1400});
  block->affectedNodes = {street.lanes[0][35]};
  traffic.SpawnDensity = 14;
  traffic.SpawnCountPerSecond = 10;
  traffic.Initialize();
  const auto wait = [&](float z, int seconds) {  // holds the player's car at this position
    for (; seconds > 0; --seconds) {
      street.player->RespawnAt({0, 0, z}, {1, 0, 0, 0});
      street.Run(1);
    }
  };
  wait(560, 8);
  traffic.SpawnDensity = 0;
  wait(1050, 12);
  std::vector<float> lines[2];  // positions of the waiting cars, for each lane
  for (const Ref<CivilianCar>& car : traffic.ActiveCars()) {
    EXPECT_FALSE(car->IsCrashed());
    if (const Vector3 place = PositionOf(*car); place.x > 0 && place.z < 1400) lines[place.x > 5].push_back(place.z);
  }
  EXPECT_GE(std::max(lines[0].size(), lines[1].size()), 2u);
  for (std::vector<float>& line : lines) {
    std::ranges::sort(line);
    for (size_t i = 1; i < line.size(); ++i) EXPECT_GT(line[i] - line[i - 1], 6);
  }
}

TEST(Traffic, OfADailyRaceGrowsBusier) {
  Street street;
  DGameMode mode;
  street.rules.gameMode = &mode;
  street.rules.isEndless = true;
  street.rules.raceMode = DRace::eRaceMode::Distance;
  street.race->AddTime(100);
  CivilianTrafficManager& traffic = *street.race->object->Get<CivilianTrafficManager>(Scope::Descendants, Inactive::Include);
  traffic.object->SetActive(true);
  traffic.Initialize();
  EXPECT_EQ(traffic.SpawnDensity, 10);
  street.Run(45, .05f);
  EXPECT_NEAR(traffic.SpawnDensity, 15, 1);
}

TEST(Traffic, SwervesWhenARaceCarComesStraightAtIt) {
  for (bool oncoming : {true, false}) {
    SCOPED_TRACE(oncoming);
    Reset();
    Street street;
    Ref<CivilianCar> car = street.AddCivilian(*street.lanes[oncoming][oncoming ? 134 : 6], 0);  // 240 m ahead
    const float lane = PositionOf(*car).x;
    Ref<DriftCar> racer = street.AddRival("gtx", {lane, 0, 60}, {.isTarget = false});
    racer->Handling()->SetVelocity({0, 0, 45});
    float farthest = 0;
    street.RunUntil(
        [&] {
          if (!car->IsCrashed()) farthest = std::max(farthest, std::abs(PositionOf(*car).x - lane));
          return car->IsCrashed() || PositionOf(*racer).z > PositionOf(*car).z;
        },
        10);
    if (oncoming) EXPECT_GT(farthest, 1);
    else EXPECT_LT(farthest, .5f);
  }
}
