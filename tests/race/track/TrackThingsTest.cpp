#include <gmock/gmock.h>
#include "content/tracks/Choices.h"
#include "content/tracks/PieceTemplates.h"
#include "core/motion/Spinners.h"
#include "core/splines/BezierSpline.h"
#include "engine/animation/Animator.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Shapes.h"
#include "engine/storage/Resources.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/race/effects/CameraWeatherFx.h"
#include "game/race/effects/ColorGradeManager.h"
#include "game/race/effects/EffectsManager.h"
#include "game/race/effects/RainController.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/race/setpieces/Avalanche.h"
#include "game/race/setpieces/PhysicsSetPieces.h"
#include "game/race/setpieces/SetPieceAnimation.h"
#include "game/race/track/Collectables.h"
#include "game/race/track/KvTrackObjectCombiner.h"
#include "game/race/track/SmashableObject.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/TrackMarkers.h"
#include "game/race/track/TrackPiece.h"
#include "game/race/track/TriggerActions.h"
#include "game/race/traffic/CivilianCar.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"
#include "tests/race/SheetRace.h"
#include "tests/race/WholeRace.h"

using namespace engine;
using namespace KovraEngine;

namespace {

// A car on a straight road, which can be kept at a constant speed.
struct Drive : RaceBench {
  Drive() {
    AddRoad(3000);
    AddPlayer("civic");
  }
  Ref<SceneObject> Add(const std::string& resource, Vector3 position) {
    Ref<SceneObject> copy = Resources::Load<SceneObject>(resource)->Copy(level->object);
    copy->Transform()->SetPosition(position);
    return copy;
  }
  void Go(float seconds, float speed = 40) {
    for (float time = 0; time < seconds; time += .02f) {
      player->Handling()->SetVelocity({0, player->Handling()->velocity().y, speed});
      world::Frames();
    }
  }
};

}  // namespace

TEST(LooseThings, FlyAndEarnPointsOnlyWhenHit) {
  KovraAudio::AudioManager::Initialize();
  Drive drive;
  std::vector<Ref<SceneObject>> barrels;
  for (float z : {60.f, 80.f, 100.f}) barrels.push_back(drive.Add("Track/Things/barrel", {0, .52f, z}));
  const Ref<SceneObject> beside = drive.Add("Track/Things/crate", {7, .54f, 60});
  const Ref<Animator> rocking = barrels[0]->Add<Animator>();
  drive.Go(.5f, 0);
  EXPECT_TRUE(rocking->IsEnabled());
  EXPECT_NEAR(barrels[0]->Transform()->Position().z, 60, .01f);
  EXPECT_TRUE(barrels[0]->Get<SmashableObject>()->IsSleeping());
  float maxHeight = 0;  // m; the greatest height of any barrel
  bool isHeard = false;
  for (int i = 0; i < 180; ++i) {
    drive.Go(.02f);
    for (const auto& barrel : barrels) maxHeight = std::max(maxHeight, barrel->Transform()->Position().y);
    isHeard |= Data_Audio::sounds().CarCollisionBarrel()->IsPlaying();
  }
  EXPECT_GT(maxHeight, 1);
  EXPECT_TRUE(isHeard);
  EXPECT_FALSE(Data_Audio::sounds().CarCollisionBox()->IsPlaying());
  EXPECT_GT(GameEngine::StatsTracking().GetStat(Data_Gameplay::StatsTracking().Destruction()), 0);
  EXPECT_GT(barrels[0]->Transform()->Position().z, 70);
  EXPECT_FALSE(rocking->IsEnabled()) << "the rocking animation still holds the barrel";
  EXPECT_TRUE(beside->Get<SmashableObject>()->IsSleeping());
  EXPECT_GT(drive.player->Handling()->VelocityMagnitude(), 35);  // the collisions cost no speed
  drive.Go(5);  // debris that is still flying far behind the player is put on the ground
  for (const auto& barrel : barrels) {
    EXPECT_TRUE(barrel->Get<SmashableObject>()->IsSleeping());
    EXPECT_NEAR(barrel->Transform()->Position().y, .45f, .15f);  // upright, on its side or its edge
  }
}

TEST(LooseThings, AreHitAtAnyPenetrationDepth) {
  Drive drive;
  drive.Go(.5f);
  for (float ahead = 12; ahead < 12.8f; ahead += .05f) {  // m; the car moves .8 m in a step
    const float z = drive.Position().z + ahead;
    const Ref<SceneObject> barrel = drive.Add("Track/Things/barrel", {0, .52f, z});
    drive.Go(.5f);
    EXPECT_GT(barrel->Transform()->Position().z, z + 3) << ahead;
    barrel->Destroy();
  }
}

TEST(LooseThings, LeaveTheRoadFree) {
  int things = 0;
  for (const char* area : {"LA_RVR", "LA_DTN", "LA_QRY", "LA_DKS", "LA_IND", "SI_MTN"})
    for (const char* shape : {"_straight_A", "_bendLeft_B", "_S_C", "_crest_A"}) {
      const std::string name = std::string("trackPiece_") + area + shape;
      for (const auto& thing :
          Resources::Load<SceneObject>("Track/LooseThings3/" + name)->All<SmashableObject>(Scope::Descendants, Inactive::Include)) {
        const Vector3 position = PositionOf(*thing);
        EXPECT_GT(std::abs(position.x - content::ModelOf(name).PositionAt(position.z, 0).x), 5)
            << name << " " << thing->object->name;
        ++things;
      }
    }
  EXPECT_GT(things, 100);
}

TEST(Roadside, OneChoiceExistsOnlyNearThePlayer) {
  Drive drive;
  const Ref<SceneObject> piece = SceneObject::Create("piece", drive.level->object);
  piece->Transform()->SetPosition({0, 0, 600});
  content::Choices choices(*piece, "things");
  for (const char* name : {"one", "other"})
    choices.Add(name)->things = {{"Track/Lorry", {9, 0, 0}}, {"Track/ArmyLorry", {9, 0, 8}}};
  const auto countThings = [&] { return piece->All<CivilianCar>(Scope::Descendants).size(); };
  drive.Go(1);
  EXPECT_EQ(countThings(), 0u);
  const auto expectAt = [&](float z, size_t things) {
    drive.player->object->Transform()->SetPosition({0, .3f, z});
    drive.Go(.1f);
    EXPECT_EQ(countThings(), things) << z;
  };
  expectAt(200, 2);
  expectAt(700, 2);
  piece->Get<CivilianCar>(Scope::Descendants)->object->Transform()->SetPosition({9, 0, 910});  // the player has pushed it along
  expectAt(900, 1);
  expectAt(1100, 1);  // still visible at the end of a race, when the camera looks back
  expectAt(1200, 0);
}

TEST(Roadside, DependsOnlyOnTheSeed) {
  RaceBench bench;
  bench.level->trackManager = SceneObject::Create("track", bench.level->object)->Add<TrackManager>();
  const auto standing = [&](int seed) {
    bench.level->trackManager->SetSeed(seed);
    std::string all;
    for (float z = 0; z < 4000; z += 200) {
      const Ref<SceneObject> piece = SceneObject::Create("piece", bench.level->object);
      piece->Transform()->SetPosition({0, 0, z});
      content::Choices choices(*piece, "standing traffic");
      for (const char* name : {"1", "2", "3", "4"}) choices.Add(name);
      world::Frames();
      for (const auto& choice : piece->Child("standing traffic")->Children())
        if (choice->IsSwitchedOn()) all += choice->name;
    }
    return all;
  };
  const std::string first = standing(5);
  EXPECT_EQ(first.size(), 20u);
  EXPECT_EQ(standing(5), first);
  EXPECT_NE(standing(6), first);
  for (const char* name : {"1", "2", "3", "4"}) EXPECT_NE(first.find(name), first.npos) << first;
}

TEST(Roadside, AWaypointRingDisappearsOnceThePlayerHasPassed) {
  Drive drive;
  const Ref<SceneObject> ring = drive.Add("Track/waypoint/trackPiece_SI_MTN_crest_A", {0, -5, 0})->Child("waypoint");
  const float there = ring->Transform()->Position().z;
  drive.Go(1);
  ASSERT_LT(drive.Position().z, there - 10);
  EXPECT_TRUE(ring->IsActive());
  for (int i = 0; i < 200 && drive.Position().z < there + 5; ++i) drive.Go(.02f);
  EXPECT_FALSE(ring->IsActive());
}

// Fire bowls follow uneven ground. Meshes are joined unless a component controls them.
TEST(Roadside, ObjectsFollowTheGroundAndAreMerged) {
  const Ref<SceneObject> fires = Resources::Load<SceneObject>("Track/Inferno/trackPiece_LA_QRY_crest_A");
  EXPECT_TRUE(fires->All<GroundAlign>(Scope::Descendants, Inactive::Include).empty());
  for (const Ref<ParticleSystem>& fire : fires->All<ParticleSystem>(Scope::Descendants, Inactive::Include)) {
    const Vector3 position = fire->object->Transform()->Position();
    const auto ground = content::GroundBelow("trackPiece_LA_QRY_crest_A", position);
    ASSERT_TRUE(ground);
    EXPECT_NEAR(position.y - ground->position.y, 1.8f, .05f);
  }

  const auto box = [](Ref<SceneObject> parent, float x) {
    const Ref<SceneObject> one = SceneObject::Create("box", parent);
    one->Transform()->SetLocalPosition({x, 0, 0});
    one->Add<MeshRenderer>()->mesh = CubeMesh();
    return one;
  };
  const Owned<SceneObject> root = SceneObject::CreateTemplate("root");
  for (float x : {0.f, 2.f}) box(root.get(), x);
  box(root.get(), 4)->Add<BoxCollider>();
  box(root->Child("box").Get(), 1);  // as the child of another one
  const Ref<SceneObject> steered = box(root.get(), 6);
  steered->Add<Waypoint>();
  KvTrackObjectCombiner::CombineObjects(*root, 1000);
  const auto drawn = root->All<MeshRenderer>(Scope::Descendants, Inactive::Include);
  ASSERT_EQ(drawn.size(), 2u);  // the box with a component stays separate
  const Ref<MeshRenderer> whole = drawn[0]->object == steered ? drawn[1] : drawn[0];
  EXPECT_EQ(whole->mesh->triangles.size(), 4 * CubeMesh()->triangles.size());
  EXPECT_FLOAT_EQ(whole->mesh->bounds.extents.x, 2.5f);
  EXPECT_FLOAT_EQ(root->Get<BoxCollider>(Scope::Descendants, Inactive::Include)->object->Transform()->Position().x, 4);
}

TEST(Roadside, StaticMeshesOfAPieceAreMerged) {
  const Ref<KovraEngine::TrackPiece> piece = world::Make<KovraEngine::TrackPiece>();
  const auto add = [&](const char* below, float x) {
    const Ref<SceneObject> parent =
        piece->object->Child(below) ? piece->object->Child(below) : SceneObject::Create(below, piece->object);
    const Ref<SceneObject> box = SceneObject::Create("box", parent);
    box->Transform()->SetPosition({x, 0, 0});
    box->Add<MeshRenderer>()->mesh = CubeMesh();
    return box;
  };
  add("left", -3);
  add("right", 3);
  add("moving", 0)->Add<::MoveTowards>();
  const Ref<SceneObject> ground = add("right", 9);
  ground->layer = Layers::EngineGround;
  piece->BuildStaticBatch();
  const auto drawn = piece->object->All<MeshRenderer>(Scope::Descendants);
  EXPECT_EQ(drawn.size(), 3u);
  EXPECT_TRUE(std::ranges::any_of(drawn, [](const auto& one) { return one->WorldBounds().extents.x == 3.5f; }));

  add("things", 1);
  add("things", 2);
  KvTrackObjectCombiner::Combine(*piece, piece->object->Child("things"), nullptr, nullptr, {}, true, 1000);
  EXPECT_EQ(piece->object->Child("things")->Children().size(), 1u);
  ASSERT_EQ(piece->uncombinerPaths.size(), 1u);
  const Ref<SceneObject> before = Resources::Load<SceneObject>(piece->uncombinerPaths[0]);
  EXPECT_EQ(before->All<MeshRenderer>(Scope::Descendants, Inactive::Include).size(), 2u) << "the archived objects are merged";
}

TEST(PickUps, RepairTheCarFillItsBoostOrAddTime) {
  Drive drive;
  const Ref<SceneObject> row = drive.Add("Track/PickUps/trackPiece_LA_RVR_fork_A", {0, 0, 0});
  world::Frames(5);
  std::vector<Ref<Collectable>> all = row->All<Collectable>(Scope::Descendants, Inactive::Include);
  const auto take = [&](size_t which, COLLECTABLE_TYPE type, float value) {
    all.at(which)->collectableType = type;
    all.at(which)->value = value;
    drive.player->object->Transform()->SetPosition(all.at(which)->object->Transform()->Position());
    world::Frames(20);
  };
  drive.player->AddHealth(-50);
  const float health = drive.player->HealthP();
  take(0, COLLECTABLE_TYPE::Health, 20);
  EXPECT_GT(drive.player->HealthP(), health);
  drive.Handling().EndBoost({.resetMeter = true});
  drive.Handling().ResetBoostMeter();
  take(1, COLLECTABLE_TYPE::Boost, 1);
  EXPECT_TRUE(drive.Handling().IsBoosting());
  drive.Handling().EndBoost({.resetMeter = true});
  drive.Handling().RefillBoost(.8f);
  take(3, COLLECTABLE_TYPE::Boost, .25f);
  EXPECT_GT(drive.Handling().BoostLeftTimer(), .6f) << "a small bottle took a boost away";
  drive.AddRival("civic", PositionOf(*all.at(2)), {.isTarget = false});
  world::Frames(20);  // rivals can't take it
  const float left = drive.race->TimeLeft();
  take(2, COLLECTABLE_TYPE::Time, 3);
  EXPECT_NEAR(drive.race->TimeLeft(), left + 3, .5f);
}

TEST(PickUps, TheCarGlowsInTheirColor) {
  WholeRace whole({.rivals = 0});
  whole.Start();
  const Ref<ParticleSystem> light = SceneObject::AllInScenes<CollectableFX>().at(0)->particles;
  for (const char* name : {"repair", "boostBonus"}) {
    const Ref<Collectable> pickUp =
        Resources::Load<SceneObject>(std::string("Track/PickUp/") + name)->Copy(whole.race->Level()->object)->Get<Collectable>();
    pickUp->object->Transform()->SetPosition(PositionOf(whole.Player()));
    EXPECT_EQ(light->Count(), 0);
    world::Play(.3);
    EXPECT_GT(light->Count(), 0) << name;
    EXPECT_EQ(light->settings.color, pickUp->fxColor) << name;
    world::Play(2);
  }
}

TEST(PickUps, RepairsAndTimeAppearOnlyInRunsThatNeedThem) {
  const struct {
    const char* race;
    bool repairs;
    bool time;
  } cases[] = {{"Daily_Distance_Race01", true, true}, {"HeroEscort_Round_05_Race16", true, false},
      {"Daily_Takedown_Race01", false, false}, {"LadderEvent01_Race03", false, false}};
  for (const auto& [race, repairs, time] : cases) {
    const auto lies = [&](const char* piece) {
      return Resources::Load<SceneObject>(std::string("Track/PickUps/trackPiece_LA_RVR_") + piece)
          ->Get<ContextualTrackObject>(Scope::Descendants, Inactive::Include)
          ->GetActiveByRace(&SheetRace::Named(race));
    };
    EXPECT_EQ(lies("crest_A"), repairs) << race;
    EXPECT_EQ(lies("jump_A"), time) << race;
  }
}

// Two races of the Siberian series lead to this radio mast.
TEST(Mast, StandsBesideTurretsAndAtDestinationsAboveGround) {
  const auto hasOneBehindIt = [](content::Area area) {
    const auto end = Resources::Load<SceneObject>("Development/Trackpieces/" + content::PostrollOf(area));
    return std::ranges::any_of(end->All<FilledWhenNear>(Scope::Descendants, Inactive::Include), [](const auto& place) {
      return std::ranges::find(place->things, "Track/Mast", &FilledWhenNear::Thing::path) != place->things.end();
    });
  };
  EXPECT_TRUE(Resources::Load<SceneObject>("Track/turrets/trackPiece_SI_MTN_straight_A")->Child("Mast(Clone)"));
  EXPECT_FALSE(Resources::Load<SceneObject>("Track/turrets/trackPiece_SI_BNK_straight_A")->Child("Mast(Clone)"));
  EXPECT_TRUE(hasOneBehindIt(content::Area::Mountain));
  EXPECT_FALSE(hasOneBehindIt(content::Area::Bunker));  // below ground
}

TEST(PickUps, ACompleteRowRevealsTheBonus) {
  for (bool complete : {true, false}) {
    SCOPED_TRACE(complete);
    Reset();
    Drive drive;
    const Ref<SceneObject> row = drive.Add("Track/PickUps/trackPiece_LA_RVR_fork_A", {0, 0, 0});
    world::Frames(5);
    std::vector<Ref<Collectable>> all = row->All<Collectable>(Scope::Descendants, Inactive::Include);
    ASSERT_EQ(all.size(), 5u);
    EXPECT_FALSE(all.back()->object->IsSwitchedOn());
    EXPECT_GT(all.back()->value, all.front()->value);
    for (size_t i = complete ? 0 : 1; i < 4; ++i) {
      drive.player->object->Transform()->SetPosition(all[i]->object->Transform()->Position());
      world::Frames(20);
      EXPECT_FALSE(all[i]->object->IsActive()) << i;
    }
    EXPECT_EQ(all.back()->object->IsSwitchedOn(), complete);
  }
}

TEST(Tunnels, ChangeSoundAndRainOnlyWhileThePlayerIsInside) {
  KovraAudio::AudioManager::Initialize();
  Drive drive;
  ColorGradeManager::Instance()->ApplyScheme(COLORGRADE_ENVIRONMENT::cgScheme_LAOvercast, {.forceUpdate = true});
  drive.Add(TrackManager::getFullPath("trackPiece_LA_DTN_tunnel_A"), {0, 0, 40});
  const Ref<DriftCar> rival = drive.AddRival("civic", {4, 0, 15}, {.isTarget = false});
  // The states one after the other: T in a tunnel, R in the rain, - otherwise.
  std::string heard, rains;
  for (int i = 0; i < 120; ++i) {
    rival->Handling()->SetVelocity({0, 0, 60});
    drive.Go(.1f, i < 40 ? 0 : 40);  // first, only the rival drives through the tunnel
    const char now = KovraAudio::AudioManager::isInTunnel() ? 'T' : '-';
    if (heard.empty() || heard.back() != now) heard += now;
    const char rain = drive.race->Camera()->WeatherFx()->Rain()->m_Cone->object->IsActive() ? 'R' : '-';
    if (rains.empty() || rains.back() != rain) rains += rain;
  }
  EXPECT_EQ(heard, "-T-");
  EXPECT_EQ(rains, "R-R");
}

// The tunnel leads through four track pieces, from the freeway to the city.
TEST(Tunnels, SoundContinuesAcrossTrackPieces) {
  KovraAudio::AudioManager::Initialize();
  WholeRace whole({.rivals = 0});
  whole.rules.level = "track_LA_FWY_TUN_DTN_versusHellsBells";
  whole.rules.colorGradeOverride = "cgScheme_LAOvercast";
  whole.rules.introType = "none";
  whole.Start();
  // As above: T in a tunnel, R in the rain, - otherwise.
  std::string heard, rains;
  for (int i = 0; i < 80 * 60 && whole.race->EngineState() == ENGINESTATE::running; ++i) {
    world::Frames(1, 1 / 60.);
    const char now = KovraAudio::AudioManager::isInTunnel() ? 'T' : '-';
    if (heard.empty() || heard.back() != now) heard += now;
    const char rain = whole.race->Camera()->WeatherFx()->Rain()->m_Cone->object->IsActive() ? 'R' : '-';
    if (rains.empty() || rains.back() != rain) rains += rain;
  }
  EXPECT_EQ(heard, "-T-");
  EXPECT_EQ(rains, "R-R");
}

TEST(Avalanche, RocksStartInTurnAndHurtThePlayer) {
  Drive drive;
  const Ref<SceneObject> slope = drive.Add("Track/rocks/trackPiece_SI_MTN_straight_A", {0, 0, 0});
  const Ref<KovraEngine::Avalanche> avalanche = slope->Get<KovraEngine::Avalanche>(Scope::Descendants);
  const auto rocks = slope->All<AvalancheRock>(Scope::Descendants, Inactive::Include);
  ASSERT_EQ(rocks.size(), 3u);
  avalanche->Trigger();
  drive.Go(.3f, 0);
  EXPECT_TRUE(rocks[0]->IsTravelling());
  EXPECT_TRUE(rocks[0]->m_Warning->IsActive());
  EXPECT_FALSE(rocks[1]->IsTravelling());
  EXPECT_FALSE(rocks[1]->m_Warning->IsActive());
  drive.Go(.5f, 0);
  EXPECT_TRUE(rocks[1]->IsTravelling());
  drive.Go(4, 0);
  for (const auto& rock : rocks) {
    EXPECT_FALSE(rock->m_SolidRock->IsActive());
    EXPECT_TRUE(rock->m_BrokenRock->IsActive());
  }
  avalanche->Reset();
  EXPECT_TRUE(rocks[0]->m_SolidRock->IsActive());

  const float health = drive.player->Health();
  bool isBlackened = false;  // by dirt on the camera's lens
  const Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add(
      [&](const EngineHUDEvent& event) { isBlackened |= event.eventType == HUD_EVENT_TYPE::explosionHit; });
  avalanche->Trigger();
  for (int i = 0; i < 60; ++i) {  // the player stands in the way of the first rock
    if (rocks[0]->IsTravelling())
      drive.player->object->Transform()->SetPosition(rocks[0]->m_SolidRock->Transform()->Position() + Vector3(0, .2f, 0));
    world::Frames();
  }
  EXPECT_LT(drive.player->Health(), health);
  EXPECT_TRUE(isBlackened);
  EXPECT_FALSE(rocks[0]->IsTravelling());
}

TEST(Avalanche, LeavesOneSideOfTheRoadFree) {
  for (const char* variant : {"A", "B", "C"}) {
    const std::string name = std::string("trackPiece_SI_MTN_straight_") + variant;
    float minOffset = Infinity, maxOffset = -Infinity;  // m from the road's centre at which rocks come to rest
    for (const auto& path : Resources::Load<SceneObject>("Track/rocks/" + name)
                                ->All<Norv::Splines::BezierSpline>(Scope::Descendants, Inactive::Include)) {
      const Vector3 end = path->GetPoint(1);
      const float offset = end.x - content::ModelOf(name).PositionAt(end.z, 0).x;
      minOffset = std::min(minOffset, offset);
      maxOffset = std::max(maxOffset, offset);
    }
    EXPECT_TRUE(minOffset > -2 || maxOffset < 2) << name << ": " << minOffset << " to " << maxOffset;
  }
}

TEST(SetPieces, ABurstWallIsRestoredByAReset) {
  Drive drive;
  const Ref<SceneObject> wall = SceneObject::Create("wall", drive.level->object);
  wall->Transform()->SetPosition({50, 0, 50});
  std::vector<Ref<RigidBody>> stones;
  for (int i = 0; i < 3; ++i) {
    const Ref<SceneObject> stone = SceneObject::Create("stone", wall);
    stone->Transform()->SetLocalPosition({float(i), .5f, 0});
    stone->Add<BoxCollider>();
    stones.push_back(stone->Add<RigidBody>());
  }
  const Ref<TutorialTruckWallSmash> smash = wall->Add<TutorialTruckWallSmash>();
  smash->m_RigidBodies = stones;
  smash->m_ForceOnTrigger = {8, 12};
  const Ref<TriggerSceneObjectActivation> light = SceneObject::Create("light", wall)->Add<TriggerSceneObjectActivation>();
  const Ref<SceneObject> lamp = SceneObject::Create("lamp", wall);
  light->m_Items = {{lamp}};
  world::Frames(10);
  EXPECT_NEAR(stones[0]->object->Transform()->LocalPosition().y, .5f, .01f);
  smash->Trigger();
  world::Play(.4);
  EXPECT_GT(Distance(stones[0]->object->Transform()->LocalPosition(), {0, .5f, 0}), .5f);
  for (const auto& stone : stones) EXPECT_LE(Magnitude(stone->Velocity()), 10.5f);
  smash->Reset();
  world::Frames(5);
  for (int i = 0; i < 3; ++i)
    EXPECT_LT(Distance(stones[size_t(i)]->object->Transform()->LocalPosition(), {float(i), .5f, 0}), .01f);
}

TEST(SetPieces, ATriggerReleasesBodiesAndAResetRestoresThem) {
  Drive drive;
  const Ref<SceneObject> pile = SceneObject::Create("pile", drive.level->object), barrel = SceneObject::Create("barrel", pile);
  barrel->Transform()->SetLocalPosition({30, 5, 30});
  barrel->Add<SphereCollider>();
  barrel->Add<RigidBody>();
  barrel->Add<PhysicsActivatable>()->initialForce = {0, 0, 6};
  const Ref<TriggerablePhysicsEvent> event = pile->Add<TriggerablePhysicsEvent>();
  const Ref<SceneObject> rope = SceneObject::Create("rope", pile);
  event->hideTransformsOnTrigger = {rope};
  world::Play(.5);
  EXPECT_NEAR(barrel->Transform()->Position().y, 5, .01f);
  event->Trigger();
  world::Play(.5);
  EXPECT_LT(barrel->Transform()->Position().y, 4.5f);
  EXPECT_GT(barrel->Transform()->Position().z, 32);
  EXPECT_FALSE(rope->IsActive());
  event->Reset();
  world::Frames(3);
  EXPECT_TRUE(rope->IsActive());
  EXPECT_LT(Distance(barrel->Transform()->Position(), {30, 5, 30}), .01f);
}

TEST(SetPieces, ADeadlyObjectInTheZoneCrashesThePlayer) {
  Drive drive;
  const Ref<SceneObject> zone = SceneObject::Create("zone", drive.level->object);
  zone->layer = Layers::EngineTrigger;
  zone->Transform()->SetPosition({40, 1, 40});
  zone->Add<SphereCollider>()->SetTrigger(true);
  const Ref<DeathCollider> death = zone->Add<DeathCollider>();
  for (int layer : {Layers::EngineRivalCar, Layers::EngineDeath}) {
    const Ref<SceneObject> thing = SceneObject::Create("thing");
    thing->layer = layer;
    death->AtTriggerEnter(thing->Add<SphereCollider>());
    EXPECT_EQ(drive.player->DidCrash, layer == Layers::EngineDeath);
  }
}

TEST(SetPieces, FuelTanksExplodeWhenThePlayerPasses) {
  Drive drive;
  SceneObject::Create("track", drive.level->object);
  const Ref<SceneObject> piece = drive.Add("Track/BurstingTank/trackPiece_LA_IND_straight_B", {0, 0, 0});
  const Ref<SetPieceAnimation> burst = piece->Get<SetPieceAnimation>(Scope::Descendants);
  drive.level->AddTriggerableSetPieceFromTrackpiece(burst);
  const Ref<Transform> lid = burst->object->Child("lid")->Transform();
  const float lidHeight = lid->LocalPosition().y, health = drive.player->Health();
  drive.Go(.5f);
  EXPECT_FALSE(burst->IsTriggered());
  drive.Go(1);
  EXPECT_TRUE(burst->IsTriggered());
  EXPECT_EQ(EffectsManager::Instance()->HowManyActive(), 2) << "number of explosions";
  EXPECT_GT(lid->LocalPosition().y, lidHeight + 3);
  EXPECT_EQ(drive.player->Health(), health);
}
