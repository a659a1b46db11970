#include <gmock/gmock.h>
#include "content/tracks/Pieces.h"
#include "engine/device/Device.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Quality.h"
#include "game/audio/AudioManager.h"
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
#include "tests/race/Shown.h"
#include "tests/race/WholeRace.h"
#include "toolkit/assets/Assets.h"
using namespace engine;
using namespace KovraEngine;

namespace {

// A straight road with two lanes each way, 3 m wide; the player is on it.
struct Street : RaceBench {
  std::vector<Ref<TrafficNode>> lanes[2];  // with the race, against it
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
    Storage::User().TutorialData().SetTutorialComplete(Tutorial::Hint_Boost);  // it would halt who never boosts
    AddPlayer(car);
  }
  Ref<CivilianCar> AddCivilian(const TrafficNode& node, int lane) {
    Ref<CivilianCar> car = Resources::Load<CivilianCar>("Vehicle/Civilian/Hatch")->object->Copy(level->object)->Get<CivilianCar>();
    car->ResetState();
    car->Initialize(7, node, lane, node.GetLanePosition(lane));
    return car;
  }
};

// Whoever drives there starts aside, and can't just be brushed.
void Park(CivilianCar& car) {
  car.m_AlwaysStationary = true;
  car.ResetState();
}

}  // namespace

TEST(Traffic, FillsTheLanesAheadOfThePlayer) {
  Street street;
  CivilianTrafficManager& traffic = *street.race->object->Get<CivilianTrafficManager>(Reach::Below, true);
  traffic.object->SetActive(true);
  for (int race = 0; race < 2; ++race) {  // the second one on the same controller
    SCOPED_TRACE(race);
    traffic.SpawnDensity = 6;
    traffic.SpawnCountPerSecond = 2;
    traffic.Initialize();
    street.player->RespawnAt(Vector3Zero, {1, 0, 0, 0}, false);
    std::set<int> ids;
    std::set<std::string> kinds, paints;
    size_t most = 0;
    for (int second = 0; second < 40; ++second) {
      street.SetSpeed(60);
      street.player->RespawnAt({0, 0, street.Place().z}, {1, 0, 0, 0}, false);  // between the two ways
      street.SetSpeed(60);
      street.Run(.8f);
      most = std::max(most, traffic.ActiveCars().size());
      for (const Ref<CivilianCar>& car : traffic.ActiveCars()) {
        const Vector3 place = PlaceOf(*car);
        if (ids.insert(car->Id()).second) {
          EXPECT_GT(place.z, street.Place().z + 400) << "it appeared before the player's eyes";
        }
        kinds.insert(car->object->name);
        paints.insert(testing::PrintToString(car->m_Paint.at(0)->GetPropertyBlock().GetVector("_MainColor")));
        EXPECT_GT(place.z, street.Place().z - 160);
        EXPECT_LT(place.z, street.Place().z + 830);
        EXPECT_FALSE(car->IsCrashed());
        EXPECT_NEAR(std::abs(std::abs(place.x) - 5), 1.5f, .3f) << "off its lane";
      }
    }
    EXPECT_EQ(most, 6u);
    EXPECT_GT(ids.size(), 12u);  // those left behind make room for others
    EXPECT_GT(kinds.size(), 3u);
    EXPECT_GT(paints.size(), 3u);
    const Vector3 here = street.Place();
    traffic.ClearWay({5, 0, here.z - 200}, {5, 0, here.z + 900}, 4);  // one side of the road
    for (const Ref<CivilianCar>& car : traffic.ActiveCars()) EXPECT_LT(PlaceOf(*car).x, 0);
    traffic.Shutdown();
    EXPECT_TRUE(traffic.ActiveCars().empty());
  }
}

// m to the right of a road's middle
static float Aside(const content::Piece& road, const Vector3& place) {
  float nearest = 0;
  for (float z = 0; z < road.length; ++z)
    if (Distance(road.Place(z, 0), place) < Distance(road.Place(nearest, 0), place)) nearest = z;
  return Dot(place - road.Place(nearest, 0), road.Place(nearest, 1) - road.Place(nearest, 0));
}

// All roads lead along z.
TEST(Traffic, ComesAsTheRaceAsksForItEachCarOnItsSide) {
  for (const int most : {0, 8}) {
    SCOPED_TRACE(most);
    Reset();
    WholeRace whole(0);
    whole.rules.civilianMax = most;
    whole.rules.civilianFreqMin = 4;
    whole.Start();
    int seen[2]{}, astray = 0;  // whoever has panicked may be anywhere
    for (int second = 0; second < 15; ++second) {
      world::Play(1);
      for (const Ref<CivilianCar>& car : whole.race->Traffic()->ActiveCars()) {
        const Ref<TrackPiece> piece = whole.race->Level()->trackManager->GetTrackPieceUnderObject(car->object);
        if (!piece || car->IsCrashed()) continue;
        const Vector3 place = piece->object->Transform()->InverseTransformPoint(PlaceOf(*car));
        const std::string& name = piece->object->name;
        const float aside = Aside(content::ModelOf(name.substr(0, name.find('('))), place);
        const bool isOncoming = car->object->Transform()->Forward().z < 0;
        ++seen[isOncoming];
        astray += (aside < 0) != isOncoming;
      }
    }
    EXPECT_EQ(seen[0] > 0 && seen[1] > 0, most > 0);
    EXPECT_LE(astray * 10, seen[0] + seen[1]);
  }
}

// Whoever looks ahead can drive past each: none is met just behind a wall or a crest, nor where one comes down behind a ramp.
TEST(Traffic, AppearsWhereItWillBeSeenInTime) {
  // m along the road; cars appear 500 to 800 m ahead, and drive on for some 100
  constexpr float player = 860, wall = 1500, lip = 1441;
  enum { Free, Wall, Ramp };
  const auto seen = [&](const int what, const float from, const float to) {
    Reset();
    Street street;
    if (what == Wall) street.AddBox(Layers::EngineWall, {0, 5, wall}, {40, 10, 1});
    if (what == Ramp) street.AddSheet(Layers::EngineGround, {-10, 0, lip - 45}, {20, 0, 0}, {0, 1.2f, 45});
    CivilianTrafficManager& traffic = *street.race->object->Get<CivilianTrafficManager>(Reach::Below, true);
    traffic.object->SetActive(true);
    traffic.SpawnDensity = 20;
    traffic.SpawnCountPerSecond = 10;
    traffic.Initialize();
    for (int second = 0; second < 8; ++second) {
      street.player->RespawnAt({0, 0, player}, {1, 0, 0, 0}, false);
      street.Run(1);
    }
    std::array<int, 2> where{};  // there as one meets them, elsewhere
    for (const Ref<CivilianCar>& car : traffic.ActiveCars()) {
      const float met = PlaceOf(*car).z + (car->IsOncoming() ? -55 : 76);
      ++where[met < from || met > to];
    }
    return where;
  };
  for (const auto& [what, from, to] : {std::tuple(Wall, wall, wall + 140), {Ramp, lip + 40, lip + 180}}) {
    SCOPED_TRACE(what);
    const auto [there, others] = seen(Free, from, to);
    EXPECT_GT(there, 0);
    EXPECT_GT(others, 0);
    const auto [thereThen, othersThen] = seen(what, from, to);
    EXPECT_EQ(thereThen, 0);
    EXPECT_GT(othersThen, 0);
  }
}

TEST(Traffic, LeavesTheLastSprintToTheRacers) {
  const auto seen = [](const float finish) {
    Reset();
    Street street;
    auto line = SceneObject::Create("finish", street.level->object)->Add<GenericEventNode>();
    line->object->Transform()->SetPosition({0, 0, finish});
    street.level->SetEndNode(line);
    CivilianTrafficManager& traffic = *street.race->object->Get<CivilianTrafficManager>(Reach::Below, true);
    traffic.object->SetActive(true);
    traffic.SpawnDensity = 20;
    traffic.SpawnCountPerSecond = 10;
    traffic.Initialize();
    const Ref<FilledWhenNear> lorry = SceneObject::Create("broken down", street.level->object)->Add<FilledWhenNear>();
    lorry->things = {{"Track/Lorry", {5, 0, 2750}}};
    lorry->leavesSprint = true;
    for (int second = 0; second < 4; ++second) {
      street.player->RespawnAt({0, 0, 2300}, {1, 0, 0, 0}, false);
      street.Run(1);
    }
    return std::pair(traffic.ActiveCars().size(), lorry->object->Children().size());
  };
  EXPECT_THAT(seen(5900), testing::Pair(testing::Gt(2u), 1u));
  EXPECT_THAT(seen(3000), testing::Pair(0u, 0u));
}

struct TrafficBehindFinish : testing::TestWithParam<ENGINESTATE> {};
TEST_P(TrafficBehindFinish, SpoilsNoFilm) {
  WholeRace whole(0);
  whole.rules.civilianMax = 20;
  whole.rules.civilianFreqMin = 8;
  whole.Start();
  const auto ahead = [&] {
    return std::ranges::count_if(whole.race->Traffic()->ActiveCars(), [&](const Ref<CivilianCar>& car) {
      const float lead = PlaceOf(*car).z - PlaceOf(whole.Player()).z;
      return lead > 0 && lead < 250;  // m
    });
  };
  for (int second = 0; second < 30 && ahead() < 3; ++second) world::Play(1);
  ASSERT_GE(ahead(), 3);
  for (int frame = 0; frame < 180; ++frame) {
    std::vector<Ref<CivilianCar>> seen = whole.race->Traffic()->ActiveCars();
    std::erase_if(seen, [](const Ref<CivilianCar>& car) { return !car->IsVisible(); });
    if (frame == 0) whole.race->SetEngineState(GetParam());
    world::Frames(1, 1 / 60.);
    for (const Ref<CivilianCar>& car : seen)
      EXPECT_TRUE(car->object->IsActive() || !car->IsVisible()) << "vanished in frame " << frame;
  }
  EXPECT_EQ(ahead(), 0);
}
INSTANTIATE_TEST_SUITE_P(OfWhoWinsAndLoses, TrafficBehindFinish, testing::Values(ENGINESTATE::wonLevel, ENGINESTATE::lostLevel));

TEST(Traffic, NoWreckHangsOverTheWinner) {
  WholeRace whole(0);
  whole.rules.civilianMax = 20;
  whole.rules.civilianFreqMin = 8;
  whole.Start();
  const std::vector<Ref<CivilianCar>>& traffic = whole.race->Traffic()->ActiveCars();
  for (int second = 0; second < 30 && traffic.empty(); ++second) world::Play(1);
  ASSERT_FALSE(traffic.empty());
  const Ref<CivilianCar> wreck = traffic.front();
  wreck->SendFlyingB(1);
  wreck->object->Transform()->SetPosition(PlaceOf(whole.Player()) + Vector3(-1, 2.5f, 0));
  wreck->RB()->SetVelocity(whole.Player().Handling()->velocity());
  world::Frames(2, 1 / 60.);  // it is in the picture, before and after the flash
  whole.race->SetEngineState(ENGINESTATE::wonLevel);
  world::Play(.3);
  EXPECT_FALSE(wreck->object->IsActive());
}

// Or there would be a wreck behind every bend.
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
      for (const Ref<FilledWhenNear>& choice : piece->All<FilledWhenNear>(Reach::Below, true))
        for (const auto& thing : choice->things)
          if (thing.path.starts_with("Vehicle/Parked")) {
            standing.push_back(thing.place);
            EXPECT_TRUE(choice->leavesSprint);
          }
      parked += int(standing.size());
      for (const Ref<TrafficNode>& node : piece->All<TrafficNode>(Reach::Below))
        for (int lane = 0; node->nextNode && lane < node->lanes; ++lane, ++lanes) {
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
    CivilianTrafficManager& traffic = *street.race->object->Get<CivilianTrafficManager>(Reach::Below, true);
    const size_t others = traffic.object->Children().size();
    traffic.SpawnDensity = 8;
    traffic.Initialize();
    kept[isShort] = traffic.object->Children().size() - others;
  }
  EXPECT_GE(kept[0], 80u);
  EXPECT_NEAR(double(kept[1]), double(kept[0]) / 2, 3);  // each kind is rounded down
}

TEST(Traffic, HurtsTheSameAtAnyFrameRate) {
  for (float rate : {30.f, 144.f}) {
    Reset();
    Street street;
    Ref<CivilianCar> car = street.AddCivilian(*street.lanes[0][2], 0);
    street.player->RespawnAt({3.5f, 0, 50}, {1, 0, 0, 0}, false);
    street.SetSpeed(50);
    street.Run(2, 1 / rate);
    EXPECT_TRUE(car->IsCrashed());
    EXPECT_NEAR(100 - street.player->Health(), 4.4f, .7f) << rate;
  }
}

TEST(Traffic, OnePassIsOneCloseCallAndFillsTheBoost) {
  for (const float x : {1.f, 6.f}) {  // to the left of it, to the right
    SCOPED_TRACE(x);
    Reset();
    Street street;
    street.AddCivilian(*street.lanes[0][3], 0);
    street.player->RespawnAt({x, 0, 40}, {1, 0, 0, 0}, false);
    street.SetSpeed(50);
    const Row<DStatsTracking> ofPasses = Data_Gameplay::StatsTracking().CloseCalls();
    int told = 0;
    const Subscription telling =
        GameEngine::StatsTracking().StatChangeNotified.Add([&](Row<DStatsTracking> stat, float) { told += stat == ofPasses; });
    const auto passes = [&] { return GameEngine::StatsTracking().GetStat(ofPasses, 0); };
    float before = 0;
    street.RunUntil([&] {
      if (!passes()) before = street.Handling().BoostMeter();
      return passes() > 0;
    });
    EXPECT_GT(street.Handling().BoostMeter(), before + .05f);
    street.Run(2);
    EXPECT_TRUE(passes() == 1 && told == 1);
  }
}

TEST(Traffic, PullsAlongWhoeverPassesItCloselyAndPaysMoreToWhoComesAgainstIt) {
  float boost[2], faster[2];  // share of the meter; m/s
  for (const bool isOncoming : {false, true}) {
    Reset();
    KovraAudio::AudioManager::Initialize();
    Street street;
    const Ref<CivilianCar> other = street.AddCivilian(*street.lanes[isOncoming][isOncoming ? 136 : 3], 0);
    street.player->RespawnAt({PlaceOf(*other).x + 2.7f, 0, 40}, {1, 0, 0, 0}, false);
    street.SetSpeed(50);
    const auto passes = [&] { return GameEngine::StatsTracking().GetStat(Data_Gameplay::StatsTracking().CloseCalls(), 0); };
    float meter = 0, speed = 0;
    street.RunUntil([&] {
      if (passes() > 0) return true;
      meter = street.Handling().BoostMeter();
      speed = street.Handling().VelocityMagnitude();
      return false;
    });
    EXPECT_EQ(passes(), 1);
    EXPECT_TRUE(KovraAudio::AudioManager::IsPlaying("carMisc/passBy", other->object));
    boost[isOncoming] = street.Handling().BoostMeter() - meter;
    street.Run(.25f);
    faster[isOncoming] = street.Handling().VelocityMagnitude() - speed;
  }
  EXPECT_GT(boost[1], 1.8f * boost[0]);
  EXPECT_GT(std::min(faster[0], faster[1]), 3);
}

TEST(Traffic, BringsWhoeverThreadsThreeOfItFurtherThanWhoeverKeepsAway) {
  constexpr float first = 280, apart = 200, goal = 1500;  // m
  const auto drive = [&](float aside) {
    Reset();
    Street street;
    for (const float place : {first, first + apart, first + 2 * apart}) street.AddCivilian(*street.lanes[0][size_t(place / 40)], 0);
    street.player->RespawnAt({street.lanes[0][0]->GetLanePosition(0).x + aside, 0, 40}, {1, 0, 0, 0}, false);
    street.SetSpeed(75);
    const float from = street.race->TimeElapsed();
    street.RunUntil([&] { return PlaceOf(*street.player).z > goal; });
    return std::pair(street.race->TimeElapsed() - from, street.Handling().BoostMeter());
  };
  const auto [closely, boost] = drive(2.8f);
  const auto [farOff, lessBoost] = drive(5);
  EXPECT_LT(closely, farOff - .45f);
  EXPECT_GT(boost, lessBoost + .25f);
}

TEST(Traffic, RushesPastWhoeverDrivesThroughIt) {
  KovraAudio::AudioManager::Initialize();
  Street street;
  CivilianTrafficManager& traffic = *street.race->object->Get<CivilianTrafficManager>(Reach::Below, true);
  traffic.object->SetActive(true);
  traffic.SpawnDensity = 6;
  traffic.SpawnCountPerSecond = 2;
  traffic.Initialize();
  street.race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::startCarAudio});
  int passed = 0, heard = 0;
  std::map<const CivilianCar*, float> ahead;  // m
  for (int frame = 0; frame < 900; ++frame) {
    street.SetSpeed(75);
    street.Run(1 / 60.f);
    for (const Ref<CivilianCar>& car : traffic.ActiveCars()) {
      const float now = PlaceOf(*car).z - street.Place().z, before = std::exchange(ahead[car.Get()], now);
      if (before <= 0 || before > 5 || now > 0) continue;
      ++passed;
      heard += KovraAudio::AudioManager::IsPlaying("carMisc/rush", car->object);
    }
  }
  EXPECT_GT(passed, 2);
  EXPECT_GE(heard, passed - 1);  // of two at once one may drown
}

TEST(Traffic, IsSeenThroughWhereItFliesBeforeTheCamera) {
  Street street;
  const Ref<CivilianCar> car = street.AddCivilian(*street.lanes[0][3], 0);
  street.player->RespawnAt({1, 0, 40}, {1, 0, 0, 0}, false);
  street.SetSpeed(30);
  const auto opacityAt = [&](Vector3 place) {
    for (int frame = 0; frame < 30; ++frame) {
      car->object->Transform()->SetPosition(street.Place() + place);
      street.Run(1 / 60.f);
    }
    return car->object->All<MeshRenderer>(Reach::Below).front()->opacity;
  };
  EXPECT_EQ(opacityAt({4, 0, 8}), 1);
  car->SendFlying({0, 0, 10}, 1, 1);
  EXPECT_LT(opacityAt({.5f, 2.5f, -4}), .3f);
  EXPECT_EQ(opacityAt({1, 2, 12}), 1) << "ahead";
}

TEST(Traffic, IsNoCloseCallOnceItWasHit) {
  Street street;
  const Ref<CivilianCar> car = street.AddCivilian(*street.lanes[0][2], 0);
  street.player->RespawnAt({3.5f, 0, 40}, {1, 0, 0, 0}, false);
  street.SetSpeed(50);
  street.RunUntil([&] { return car->IsCrashed(); }, 5);
  ASSERT_TRUE(car->IsCrashed());
  street.Run(1.2f);
  for (int frame = 0; frame < 60; ++frame) {
    car->object->Transform()->SetPositionAndRotation(street.Place() + Vector3(2.7f, 0, 0), {1, 0, 0, 0});
    street.Run(1 / 60.f);
  }
  EXPECT_EQ(GameEngine::StatsTracking().GetStat(Data_Gameplay::StatsTracking().CloseCalls(), 0), 0);
}

TEST(Traffic, IsThrownAboutByWhoHitsIt) {
  Street street;
  Ref<CivilianCar> car = street.AddCivilian(*street.lanes[0][2], 0);
  street.player->RespawnAt({3.5f, 0, 40}, {1, 0, 0, 0}, false);
  street.SetSpeed(50);
  const Transform &rig = *street.race->Camera()->object->Transform(), &eye = *street.race->Camera()->Camera()->object->Transform();
  street.RunUntil([&] { return car->IsCrashed(); }, 5);
  ASSERT_TRUE(car->IsCrashed());
  float jolt = 0;  // degrees
  street.RunUntil([&] { return jolt = std::max(jolt, Angle(eye.Rotation(), rig.Rotation())), false; }, 1);
  EXPECT_GT(jolt, .7f);
  EXPECT_GT(Magnitude(car->RB()->Velocity()), 3);
  car->ResetState();  // serves again
  car->Initialize(8, *street.lanes[0][10], 1, street.lanes[0][10]->GetLanePosition(1));
  street.Run(3);
  EXPECT_FALSE(car->IsCrashed() || car->IsDead());
  EXPECT_GT(PlaceOf(*car).z, 420);
  EXPECT_GT(car->object->Transform()->Up().y, .99f);
  const Vector3 before = PlaceOf(*car);
  car->SendFlying({4, 0, 0}, 1, 6);  // the tester does so
  street.Run(.3f);
  EXPECT_TRUE(car->IsCrashed());
  EXPECT_GT(PlaceOf(*car).y, before.y + .7f);
  EXPECT_GT(PlaceOf(*car).x, before.x + 1.5f);
}

TEST(Traffic, HardlySlowsAMuscleCarDown) {
  float kept[2];  // share of its speed
  for (const bool isMuscle : {false, true}) {
    Reset();
    Street street(isMuscle ? "gtx" : "civic");
    const Ref<CivilianCar> car = street.AddCivilian(*street.lanes[0][2], 0);
    street.player->RespawnAt({3.5f, 0, 40}, {1, 0, 0, 0}, false);
    street.SetSpeed(80);
    float before = 0;
    street.RunUntil([&] { return car->IsCrashed() || (before = street.Handling().VelocityMagnitude(), false); }, 5);
    street.Run(.1f);
    kept[isMuscle] = street.Handling().VelocityMagnitude() / before;
  }
  EXPECT_GT(kept[1], kept[0] + .02f);
}

// One sees what it will be: a brush where corners meet, a shunt from behind, a crash head-on or into a lorry. How fast one is changes
// nothing, a heavy car loses less; a boost makes each as cheap as the one before it. A crash takes a third of the boost, too.
TEST(Traffic, CostsWhatOneSeesBeforehand) {
  enum { Ahead, Oncoming, Lorry };
  const struct {
    int who;
    bool boosts;
    float aside, least, most;  // m; of the speed that is left
  } cases[] = {{Ahead, false, 1.5f, .95f, 1.02f}, {Ahead, false, .8f, .64f, .83f}, {Ahead, false, 0, .64f, .83f},
      {Oncoming, false, 1.5f, .95f, 1.02f}, {Oncoming, false, .8f, .22f, .35f}, {Oncoming, false, 0, .22f, .35f},
      {Lorry, false, 0, .22f, .35f}, {Ahead, true, 0, .95f, 1.05f}, {Oncoming, true, 0, .64f, .83f}};
  for (const char* id : {"skylineR34", "gtx"})
    for (const float speed : {55.f, 85.f})
      for (const auto& [who, boosts, aside, least, most] : cases) {
        Reset();
        Street street(id);
        const Ref<CivilianCar> other = street.AddCivilian(*street.lanes[who == Oncoming][who == Oncoming ? 110 : 14], 0);
        other->m_IsHeavy = who == Lorry;
        if (aside > 1.2f) Park(*other);
        street.player->RespawnAt({PlaceOf(*other).x + aside, 0, PlaceOf(*other).z - 500}, {1, 0, 0, 0}, false);
        const float away = who == Oncoming ? 40 : 20;  // m
        street.RunUntil([&] { return street.SetSpeed(speed), street.Place().z > PlaceOf(*other).z - away; }, 30);
        if (boosts) street.Handling().TriggerBoost();
        else street.Handling().RefillBoost(.8f);
        const auto boost = [&] { return boosts ? street.Handling().BoostLeftTimer() : street.Handling().BoostMeter(); };
        float before = 0, held = 0;
        street.RunUntil(
            [&] { return other->IsCrashed() || (before = street.Handling().VelocityMagnitude(), held = boost(), false); }, 2);
        ASSERT_TRUE(other->IsCrashed());
        EXPECT_NEAR(held - boost(), who != Ahead && aside < 1 ? std::min(held, .33f) : 0, .03f) << id << who << boosts << aside;
        street.Run(.05f);
        const float left = street.Handling().VelocityMagnitude() / before;
        EXPECT_TRUE(left > least && left < most) << id << ' ' << speed << " m/s " << who << boosts << ' ' << aside << ": " << left;
      }
}

TEST(Traffic, DoesNotStopALorryThatMeetsItHeadOn) {
  Street street("vorlan");
  const Ref<CivilianCar> other = street.AddCivilian(*street.lanes[1][110], 0);
  street.player->RespawnAt({PlaceOf(*other).x, 0, PlaceOf(*other).z - 500}, {1, 0, 0, 0}, false);
  street.RunUntil([&] { return street.SetSpeed(70), other->IsCrashed(); }, 30);
  ASSERT_TRUE(other->IsCrashed());
  street.Run(.05f);
  EXPECT_GT(street.Handling().VelocityMagnitude(), 62);
}

// Unless it is caught by who steers against that at once.
TEST(Traffic, ThrowsWhoeverMeetsItHeadOnRoundOnce) {
  float speeds[2];  // m/s, a moment later
  for (const bool steersAgainst : {false, true})
    for (const float side : {-1.f, 1.f}) {  // on which the player passes it, and to which he spins
      SCOPED_TRACE(side);
      Reset();
      HoldScreen(false);
      Street street("gtx");
      const Ref<CivilianCar> other = street.AddCivilian(*street.lanes[1][110], 0);
      street.player->RespawnAt({PlaceOf(*other).x + side * .9f, 0, PlaceOf(*other).z - 500}, {1, 0, 0, 0}, false);
      street.RunUntil([&] { return street.SetSpeed(80), other->IsCrashed(); }, 12);
      ASSERT_TRUE(other->IsCrashed());
      const Transform &car = *street.player->object->Transform(), &eye = *street.race->Camera()->Camera()->object->Transform();
      Vector3 nose = car.Forward();
      float turned = 0, seenAside = 0, time = 0;  // degrees; s
      street.RunUntil(
          [&] {
            time += 1 / 60.f;
            street.Hands().Steer(steersAgainst && time > .3f && time < .8f ? -side : 0);
            if (time > .1f && time < .12f) {
              EXPECT_LT(Timers::GameTimeScale(), .5f) << "it is seen";
            }
            turned += Angle(nose, car.Forward());
            nose = car.Forward();
            seenAside = std::max(seenAside, Angle(eye.Forward(), Vector3Forward));
            return false;
          },
          2);
      if (steersAgainst) EXPECT_LT(turned, 270);
      else {
        EXPECT_NEAR(turned, 360, 30);
        EXPECT_EQ(GameEngine::StatsTracking().GetStat(Data_Gameplay::StatsTracking().DriftTime(), 0), 0) << "it pays";
      }
      EXPECT_LT(Angle(nose, Vector3Forward), 12);
      EXPECT_LT(seenAside, 40);
      speeds[steersAgainst] = street.Handling().VelocityMagnitude();
      street.Run(2);
      EXPECT_GT(street.Handling().VelocityMagnitude(), 50);
    }
  EXPECT_GT(speeds[1], speeds[0] + 12);
}

// It used to fly along ahead, beside the player or on his bonnet.
TEST(Traffic, IsKnockedOutOfTheWayAndLeftBehind) {
  float jolts[2];  // degrees, of a touch and of a full hit
  for (const bool isFull : {false, true}) {
    Reset();
    HoldScreen(false);
    Street street("gtx");
    const Ref<CivilianCar> other = street.AddCivilian(*street.lanes[0][14], 0);
    street.player->RespawnAt({PlaceOf(*other).x + (isFull ? 0 : 1.8f), 0, PlaceOf(*other).z - 400}, {1, 0, 0, 0}, false);
    if (!isFull) Park(*other);
    street.RunUntil([&] { return street.SetSpeed(85), other->IsCrashed(); }, 12);
    ASSERT_TRUE(other->IsCrashed());
    const Transform &rig = *street.race->Camera()->object->Transform(),
                    &eye = *street.race->Camera()->Camera()->object->Transform();
    float& jolt = jolts[isFull] = 0;
    const float time = street.RunUntil(
        [&] {
          jolt = std::max(jolt, Angle(eye.Rotation(), rig.Rotation()));
          return PlaceOf(*other).z < street.Place().z;
        },
        4);
    EXPECT_LT(time, .6f);
    street.Run(.5f);
    EXPECT_LT(PlaceOf(*other).z, street.Place().z);
  }
  EXPECT_GT(jolts[1], 1.4f * jolts[0]);
}

// It used to fly on before whoever hunts the one that hit it.
TEST(Traffic, ThatARivalThrowsIsSoonPassed) {
  for (const float aside : {.3f, 1.6f}) {  // m
    Reset();
    Street street("gtx");
    const Ref<CivilianCar> other = street.AddCivilian(*street.lanes[0][14], 0);
    const Ref<DriftCar> rival = street.AddRival("gtx", PlaceOf(*other) + Vector3(aside, 0, -25));
    street.RunUntil([&] { return rival->Handling()->SetVelocity({0, 0, 85}), other->IsCrashed(); }, 3);
    ASSERT_TRUE(other->IsCrashed());
    street.Run(.05f);
    EXPECT_LT(other->RB()->Velocity().z, 45) << aside;
  }
}

TEST(Traffic, DoesNotRideOnTheBonnetOfWhoHitIt) {
  for (const float aside : {-.4f, .3f}) {  // m
    Reset();
    Street street;
    Ref<CivilianCar> car = street.AddCivilian(*street.lanes[0][2], 0);
    street.player->RespawnAt({0, 0, 40}, {1, 0, 0, 0}, false);
    street.SetSpeed(25);
    car->SendFlyingB(0);
    street.Run(.04f);
    street.player->registerCivilianHit(car);
    car->object->Transform()->SetPositionAndRotation(street.Place() + Vector3(aside, .9f, 2.4f), AngleAxis(90, Vector3Up));
    car->RB()->SetVelocity(street.Handling().velocity());
    car->RB()->SetAngularVelocity(Vector3Zero);
    EXPECT_LT(street.RunUntil([&] { return Distance(PlaceOf(*car), street.Place()) > 3.5f; }, 3), 1) << aside;
    EXPECT_GT(street.Handling().VelocityMagnitude(), 25);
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
          for (const auto& part : car->m_CrashEffect->object->All<ParticleSystem>(Reach::Below)) now += part->Count();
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
  EXPECT_NEAR(160 - PlaceOf(*car).z, 11.5f, 3);
  EXPECT_FALSE(car->IsCrashed());
}

TEST(Traffic, WaitsInLineAtARoadBlock) {
  Street street;
  CivilianTrafficManager& traffic = *street.race->object->Get<CivilianTrafficManager>(Reach::Below, true);
  traffic.object->SetActive(true);
  auto block = SceneObject::Create("block", street.level->object)->Add<CivilianRoadBlock>();
  block->object->Transform()->SetPosition({5, 0, 1400});
  block->affectedNodes = {street.lanes[0][35]};
  for (const Ref<TrafficNode>& node : street.lanes[1]) node->preventSpawnOnDifficultyTier = node->parentDifficultyTier = 1;
  traffic.SpawnDensity = 14;
  traffic.SpawnCountPerSecond = 10;
  traffic.Initialize();
  const auto wait = [&](float z, int seconds) {  // the player
    for (; seconds > 0; --seconds) {
      street.player->RespawnAt({0, 0, z}, {1, 0, 0, 0}, false);
      street.Run(1);
    }
  };
  wait(560, 8);
  traffic.SpawnDensity = 0;
  wait(1050, 18);
  std::vector<float> lines[2];  // of both lanes
  for (const Ref<CivilianCar>& car : traffic.ActiveCars()) {
    EXPECT_FALSE(car->IsCrashed());
    if (const Vector3 place = PlaceOf(*car); place.x > 0 && place.z < 1400) lines[place.x > 5].push_back(place.z);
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
  CivilianTrafficManager& traffic = *street.race->object->Get<CivilianTrafficManager>(Reach::Below, true);
  traffic.object->SetActive(true);
  traffic.Initialize();
  EXPECT_EQ(traffic.SpawnDensity, 10);
  street.Run(45, .05f);
  EXPECT_NEAR(traffic.SpawnDensity, 15, 1);
}
TEST(Traffic, StandsCloserOnABusyRoad) {
  const auto fit = [](int density) {
    Reset();
    Street street;
    CivilianTrafficManager& traffic = *street.race->object->Get<CivilianTrafficManager>(Reach::Below, true);
    traffic.object->SetActive(true);
    traffic.SpawnDensity = density;
    traffic.SpawnCountPerSecond = 10;
    traffic.Initialize();
    street.Run(8);
    return traffic.ActiveCars().size();
  };
  const size_t usually = fit(10), there = fit(20);
  EXPECT_GT(there, usually);
}

TEST(Traffic, SwervesOutOfTheWayThatARaceCarHasChosen) {
  struct Case {
    bool isOncoming;
    float aside;     // m to the right that the racer passes
    float from, to;  // m to the right that the other one moves; its verge is on the left
  };
  for (const auto& [isOncoming, aside, from, to] :
      {Case{true, 0, -9, -1}, {true, -1.6f, .5f, 9}, {true, 1.6f, -9, -.5f}, {true, -3.5f, -.3f, .3f}, {false, 0, -.3f, .3f}}) {
    SCOPED_TRACE(testing::PrintToString(std::pair(isOncoming, aside)));
    Reset();
    Street street;
    const Ref<CivilianCar> car = street.AddCivilian(*street.lanes[isOncoming][isOncoming ? 134 : 6], 0);  // 240 m up the road
    const float lane = PlaceOf(*car).x;
    const Ref<DriftCar> racer = street.AddRival("gtx", {lane + aside, 0, 60}, false);
    float moved = 0;
    street.RunUntil(
        [&] {
          racer->Handling()->SetVelocity({(lane + aside - PlaceOf(*racer).x) * 9, 0, 45});  // however it steers
          if (!car->IsCrashed()) moved = PlaceOf(*car).x - lane;
          return car->IsCrashed() || PlaceOf(*racer).z > PlaceOf(*car).z;
        },
        10);
    EXPECT_GT(moved, from);
    EXPECT_LT(moved, to);
  }
}

// Who comes that near has made a close call; who drives straight at somebody has hit them.
TEST(Traffic, StartsAsideForWhoeverWouldOnlyBrushIt) {
  for (const bool isOncoming : {false, true})
    for (const float aside : {.5f, 1.6f, -1.6f}) {  // m
      SCOPED_TRACE(testing::PrintToString(std::pair(isOncoming, aside)));
      Reset();
      Street street("gtx");
      const Ref<CivilianCar> other = street.AddCivilian(*street.lanes[isOncoming][isOncoming ? 110 : 14], 0);
      street.player->RespawnAt({PlaceOf(*other).x + aside, 0, PlaceOf(*other).z - 500}, {1, 0, 0, 0}, false);
      street.RunUntil([&] { return street.SetSpeed(90), other->IsCrashed() || street.Place().z > PlaceOf(*other).z + 8; }, 12);
      EXPECT_EQ(other->IsCrashed(), std::abs(aside) < 1);
      street.Run(.5f);
      EXPECT_EQ(GameEngine::StatsTracking().GetStat(Data_Gameplay::StatsTracking().CloseCalls(), 0), std::abs(aside) < 1 ? 0 : 1);
    }
}

TEST(Traffic, IsPassedByRivalsWithoutATouch) {
  enum { Ahead, Oncoming, Standing };
  for (const int who : {Ahead, Oncoming, Standing})
    for (const float aside : {-.6f, 0.f, .6f}) {  // m from the middle of its lane
      SCOPED_TRACE(testing::PrintToString(std::pair(who, aside)));
      Reset();
      Street street;
      const Ref<CivilianCar> other = street.AddCivilian(*street.lanes[who == Oncoming][who == Oncoming ? 104 : 36], 0);
      if (who == Standing) Park(*other);
      const Vector3 there = PlaceOf(*other);
      const Ref<DriftCar> rival = street.AddRival("skylineR34", {there.x + aside, 0, there.z - 320}, false);
      street.player->RespawnAt({-60, 0, there.z - 340}, {1, 0, 0, 0}, false);
      rival->Handling()->SetVelocity({0, 0, 75});
      street.RunUntil([&] { return other->IsCrashed() || PlaceOf(*rival).z > PlaceOf(*other).z + 10; }, 12);
      EXPECT_FALSE(other->IsCrashed());
      EXPECT_GT(PlaceOf(*rival).z, PlaceOf(*other).z);
      EXPECT_GT(rival->Handling()->VelocityMagnitude(), 50);
    }
}
