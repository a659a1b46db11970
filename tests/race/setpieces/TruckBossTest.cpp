// A truck that throws bombs at the player's car behind it.
#include <gmock/gmock.h>
#include <unordered_set>
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/effects/EffectsManager.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/setpieces/Debris.h"
#include "game/race/setpieces/TruckBossAttackController.h"
#include "game/race/setpieces/TruckBossController.h"
#include "game/race/setpieces/TruckBossDamage.h"
#include "game/race/setpieces/TruckBossSpawner.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "tests/race/RaceBench.h"
#include "tests/race/WholeRace.h"

using namespace engine;
using namespace KovraEngine;

namespace {

Ref<TruckBossController> MakeController(const Ref<SceneObject>& parent) {
  const Ref<TruckBossController> original = Resources::Load<TruckBossController>("Extras/TruckBossController");
  return original->object->Copy(parent)->Get<TruckBossController>();
}

// A boss truck that stands on a long road, and the player's car.
struct TruckChase : RaceBench {
  static constexpr float launcherZ = 500;      // m
  static constexpr float truckLength = 10.5f;  // m from its launcher to its front
  Ref<DriftCar> truck;
  Ref<TruckBossController> boss;

  // distanceBehind: m from the launcher to the player's car; negative if the player is ahead. speed: of the player, in m/s
  explicit TruckChase(float distanceBehind, float speed = 0) {
    KovraAudio::AudioManager::Initialize();
    AddRoad(3000);
    AddPlayer("gtx", middling, {0, 0, launcherZ - distanceBehind});
    truck = AddRival("truckTrailer", {0, 0, launcherZ + truckLength}, {.takedownHits = 3});
    boss = MakeController(race->object);
    boss->m_ManagePosition = false;
    boss->m_InitialVolleyDelay = 0;
    player->Handling()->SetVelocity({0, 0, speed});
    boss->Bind(truck);
    truck->Handling()->SetVelocity(Vector3Zero);
  }
  void RunOneFrame() { Run(1 / 60.f); }
  Ref<TruckBossProjectile> Bomb() { return SceneObject::FindInScenes<TruckBossProjectile>(); }
};

}  // namespace

TEST(TruckBoss, ThrowsBombsAtAPlayerCloseBehind) {
  for (const auto& [distanceBehind, attacks] : {std::pair(5.f, false), {40, true}, {90, true}, {150, false}, {-50, false}}) {
    Reset();
    TruckChase chase(distanceBehind);
    chase.RunOneFrame();
    EXPECT_EQ(chase.boss->ProjectileCount(), attacks ? 1 : 0) << distanceBehind;
    EXPECT_EQ(Data_Audio::sounds().HelicopterMissileFire()->IsPlaying(), attacks) << distanceBehind;
  }
}

TEST(TruckBoss, BombsLandAheadOfThePlayer) {
  struct Throw {
    float distanceBehind;   // see TruckChase
    float landingDistance;  // m from the launcher to the place where the bomb lands; 0: below the launcher
  };
  for (const auto& [distanceBehind, landingDistance] : {Throw{40, 0}, {80, 20}}) {
    Reset();
    TruckChase chase(distanceBehind);
    chase.RunOneFrame();
    const Ref<TruckBossProjectile> bomb = chase.Bomb();
    ASSERT_TRUE(bomb);
    const float launchZ = bomb->object->Transform()->Position().z;
    chase.RunUntil([&] { return !bomb || bomb->object->Transform()->Position().y < .9f; }, 1.5f);
    ASSERT_TRUE(bomb);
    EXPECT_NEAR(launchZ - bomb->object->Transform()->Position().z, landingDistance, 4) << distanceBehind;
  }
}

TEST(TruckBoss, TheFlightTimeOfALaunchedBombCannotChange) {
  TruckChase chase(40);
  chase.RunOneFrame();
  const Ref<TruckBossProjectile> bomb = chase.Bomb();
  ASSERT_TRUE(bomb);
  EXPECT_THROW(bomb->SetTravelDuration(1), std::logic_error);
}

TEST(TruckBoss, BombsFlashAndExplodeAsThePlayerPasses) {
  constexpr float speed = 70;  // m/s
  TruckChase chase(90, speed);
  chase.RunOneFrame();
  const Ref<TruckBossProjectile> bomb = chase.Bomb();
  ASSERT_TRUE(bomb);
  EXPECT_FALSE(bomb->m_Flash->object->IsActive());
  float distanceAhead = 0;  // m from the player's car to the bomb, in the last frame before it exploded
  bool hasFlashed = false;
  for (int frame = 0; frame < 300 && bomb; ++frame) {
    distanceAhead = PositionOf(*bomb).z - chase.Position().z;
    hasFlashed |= bomb->m_Flash->object->IsActive();
    chase.player->Handling()->SetVelocity({0, 0, speed});
    chase.RunOneFrame();
  }
  EXPECT_NEAR(distanceAhead, 0, 25);
  EXPECT_TRUE(hasFlashed) << "the bomb explodes without a warning";
  EXPECT_EQ(EffectsManager::Instance()->HowManyActive(), 1);
}

TEST(TruckBoss, OnlyVisibleExplosionsShakeTheCamera) {
  for (const float distanceAhead : {25.f, -60.f}) {  // m from the player to the explosion: in the picture, and behind the camera
    Reset();
    TruckChase chase(80);
    chase.boss->Unbind();
    const Ref<TruckBossProjectile> bomb =
        Resources::Load<TruckBossProjectile>("Race/TruckBomb")->object->Copy()->Get<TruckBossProjectile>();
    const CarCamera& camera = *chase.race->Camera();
    bomb->Explode(chase.Position() + Vector3(0, 0, distanceAhead));
    float maxAngle = 0;  // degrees
    for (int i = 0; i < 30; ++i) {
      chase.RunOneFrame();
      maxAngle =
          std::max(maxAngle, Angle(camera.Camera()->object->Transform()->Rotation(), camera.object->Transform()->Rotation()));
    }
    EXPECT_EQ(maxAngle > 1, distanceAhead > 0) << maxAngle;
  }
}

TEST(TruckBoss, WaitsAfterAVolley) {
  TruckChase chase(60);
  chase.boss->m_ProjectilesPerVolley = {3, 4};
  chase.boss->m_VolleyFrequency = {60, 60};
  chase.boss->m_ProjectileDamage = 0;
  std::unordered_set<Ref<TruckBossProjectile>> thrown;
  for (int frame = 0; frame < 360; ++frame) {
    chase.player->Handling()->SetVelocity(Vector3Zero);
    chase.RunOneFrame();
    for (const auto& bomb : SceneObject::AllInScenes<TruckBossProjectile>()) thrown.insert(bomb);
  }
  EXPECT_EQ(thrown.size(), 3u);
}

TEST(TruckBoss, BombsRemainDuringAPauseButNotAfterARestart) {
  TruckChase chase(80);
  chase.Run(.1f);
  ASSERT_EQ(chase.boss->ProjectileCount(), 1);
  using enum ENGINESTATE;
  GameEvents::BroadcastStateChanged({running, paused});
  GameEvents::BroadcastStateChanged({paused, running});
  EXPECT_EQ(chase.boss->ProjectileCount(), 1);
  GameEvents::BroadcastStateChanged({running, raceIntro});
  EXPECT_EQ(chase.boss->ProjectileCount(), 0);
  chase.Run(1);
  EXPECT_EQ(chase.boss->ProjectileCount(), 0);
}

namespace {
// A real race against three targets, one of which is the boss truck.
struct TruckRace : WholeRace {
  DGameMode mode;

  TruckRace() : WholeRace({.rivals = 3}) {
    rules.gameMode = &mode;
    rules.raceMode = DRace::eRaceMode::Takedown;
    rules.level = "track_LA_FWY_desertFreewayEndless";
    rules.StoryID = "G";  // the story with the truck
    rules.requiredTakedowns = 3;
    rules.requiredPlacement = 0;
    rules.timeLimit = 90;
    Start();
  }
  // Returns the opponent that a controller has made the boss truck.
  static Ref<DriftCar> FindTruck() {
    for (const auto& boss : SceneObject::AllInScenes<TruckBossController>())
      if (boss->Car()) return boss->Car();
    return nullptr;
  }
  void ExpectTruckAhead() const {
    constexpr float distance = 200, tolerance = 60;  // m; see TruckBossController::m_AheadDistance
    EXPECT_EQ(race->CarManager()->HowManyRivalCars(), 3);
    ASSERT_TRUE(FindTruck());
    EXPECT_NEAR(Distance(PositionOf(*FindTruck()), PositionOf(Player())), distance, tolerance);
  }
};
}  // namespace

TEST(TruckBoss, StartsAheadOfThePlayerAlsoAfterARestart) {
  const TruckRace truckRace;
  truckRace.ExpectTruckAhead();
  world::Play(3);
  truckRace.race->Reset();
  ASSERT_TRUE(truckRace.PlayUntil(ENGINESTATE::running, 20));
  truckRace.ExpectTruckAhead();
}

TEST(TruckBoss, ItsTakedownHasACameraShotOfItsOwn) {
  const TruckRace truckRace;
  const Ref<DriftCar> truck = TruckRace::FindTruck();
  ASSERT_TRUE(truck);
  truck->TakenDown({.playSequence = true});
  world::Frames(1, 1 / 60.);
  const Ref<ScriptedSequence> shot = truckRace.race->CurrentScriptedSequence();
  ASSERT_TRUE(shot);
  EXPECT_EQ(shot, truck->object->Get<TakedownOpponentData>()->TakedownSequenceOverride);
}

TEST(TruckBoss, TheCameraDoesNotTurnBackToItsWreck) {
  TruckChase chase(10);
  chase.Run(.1f);
  chase.truck->TakenDown({.playSequence = true});
  chase.Run(.1f);
  const Ref<Transform> looksAt = chase.truck->object->Get<TakedownOpponentData>()->TakedownSequenceOverride->customLookTarget;
  EXPECT_NEAR(looksAt->Position().z, PositionOf(*chase.truck).z, 3);
  chase.truck->object->Transform()->SetPosition(chase.Position() + Vector3(0, 4, -20));  // the player has passed the wreck
  chase.Run(.1f);
  EXPECT_GT(looksAt->Position().z, chase.Position().z);
}

TEST(TruckBoss, ATakedownBehindThePlayerIsFilmedFromAhead) {
  TruckChase chase(-40);
  chase.Run(.1f);
  chase.truck->TakenDown({.playSequence = true});
  chase.Run(1);
  const Camera& camera = *chase.race->Camera()->Camera();
  EXPECT_EQ(SceneObject::AllInScenes<Debris>().size(), 1u);
  EXPECT_GT(PositionOf(camera).z, chase.Position().z + 4) << "the camera isn't ahead of the player";
  EXPECT_GT(camera.WorldToViewport(chase.Position()).z, 0) << "the player is behind the camera";
  EXPECT_GT(camera.WorldToViewport(PositionOf(*chase.truck)).z, 20) << "the truck isn't in the background";
}

// If a wreck flies through the camera, the game hides its body, which would fill the picture. The truck's trim must be hidden, too.
TEST(TruckBoss, ItsDecorationIsHiddenWhileItFliesThroughTheCamera) {
  TruckChase chase(40);
  chase.Run(.1f);
  const Ref<MeshRenderer> trim = chase.boss->object->Get<TruckBossDamage>()->m_Trim->Get<MeshRenderer>();
  const Vector3 aheadOfPlayer = PositionOf(*chase.truck);
  const Vector3 aroundCamera = PositionOf(*chase.race->Camera()->Camera()) - Vector3Up;
  for (const auto& [place, isDrawn] : {std::pair(aroundCamera, false), {aheadOfPlayer, true}}) {
    chase.truck->object->Transform()->SetPosition(place);
    chase.RunOneFrame();
    EXPECT_TRUE(trim->object->IsActive());
    EXPECT_EQ(trim->isShadowOnly, !isDrawn);
  }
}

TEST(TruckBoss, BurnsOnceItIsDamaged) {
  constexpr int exhausts = 2;  // an intact truck has only their smoke
  TruckChase chase(40);
  for (const bool isHurt : {false, true}) {
    if (isHurt) chase.truck->ApplyDamage({70, CarDamageFlags::IgnoreCooldown});
    chase.Run(.1f);
    const auto burning = std::ranges::count_if(chase.boss->object->Get<TruckBossDamage>()->m_Stages,
        [](const TruckBossDamage::Stage& stage) { return stage.Effect->IsPlaying(); });
    EXPECT_EQ(burning > exhausts, isHurt) << (isHurt ? "a damaged truck doesn't burn" : "an intact truck burns");
  }
}

TEST(TruckBoss, IsMovedAheadWhenItIsLeftBehind) {
  TruckChase chase(-300, 40);
  chase.Run(.1f);
  // TruckChase has switched m_ManagePosition off, so the truck stays behind.
  EXPECT_LT(chase.truck->object->Transform()->Position().z, chase.Position().z);
  chase.boss->SetManagePosition(true);
  chase.Run(.1f);
  EXPECT_NEAR(chase.truck->object->Transform()->Position().z - chase.Position().z, chase.boss->m_AheadDistance, 15);
}

TEST(TruckBoss, AfterARespawnItIsAheadAndDoesNotAttackAtOnce) {
  TruckChase chase(80);
  chase.Run(.1f);
  ASSERT_EQ(chase.boss->ProjectileCount(), 1);
  chase.boss->SetManagePosition(true);
  chase.boss->m_InitialVolleyDelay = 1;
  DriftCar::PlayerRespawned(chase.Position());
  EXPECT_EQ(chase.boss->ProjectileCount(), 0);
  EXPECT_NEAR(PositionOf(*chase.truck).z - chase.Position().z, chase.boss->m_AheadDistance / 2, 5);
  chase.Run(.8f);
  EXPECT_EQ(chase.boss->ProjectileCount(), 0);
}

// A level can contain a spawner, which adds a boss truck at the start of the race.
TEST(TruckBoss, ASpawnerCreatesOneAtTheStart) {
  WholeRace whole({.rivals = 1});
  whole.Load();
  const Ref<TruckBossSpawner> spawner = SceneObject::Create("spawner", whole.race->object)->Add<TruckBossSpawner>();
  spawner->m_Controller = MakeController(whole.race->object);
  Ref<DriftCar> shown;
  const Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::racerSpawned) shown = std::any_cast<Ref<DriftCar>>(event.eventObject);
  });
  whole.race->StartRace();
  EXPECT_EQ(shown, spawner->m_Controller->Car()) << "the HUD doesn't show the truck's health";
  ASSERT_TRUE(spawner->m_Controller->Car());
  EXPECT_TRUE(spawner->m_Controller->Car()->isTakedownTarget);
  EXPECT_EQ(whole.race->CarManager()->HowManyRivalCars(), 2);
}

TEST(TruckBoss, CanFireAtMarkedPositions) {
  TruckChase chase(80);
  const Owned<SceneObject> made = SceneObject::CreateTemplate("attack");
  made->Add<TruckBossAttackController>()->m_ProjectileData.ProjectileTemplate =
      Resources::Load<Gameplay::FormationAttackProjectile>("Race/GunshipMissile");
  const Ref<TruckBossAttackController> attack = made->Copy(chase.race->object)->Get<TruckBossAttackController>();
  attack->Bind(chase.boss);
  const auto missile = attack->LaunchProjectile({0, 0, chase.launcherZ - 50});
  ASSERT_TRUE(missile);
  EXPECT_NEAR(missile->object->Transform()->Position().z, chase.launcherZ, 1);
}
