// The boss truck: where it drives, and how it is taken down. TruckBombsTest.cpp tests its attacks.
#include "engine/render/Renderer.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/modes/DGameMode.h"
#include "game/race/setpieces/Debris.h"
#include "game/race/setpieces/TruckBossDamage.h"
#include "game/race/setpieces/TruckBossSpawner.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "tests/race/WholeRace.h"
#include "tests/race/setpieces/TruckChase.h"

using namespace engine;
using namespace KovraEngine;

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
  TruckChase chase(/*distanceBehind=*/10);
  chase.Run(.1f);
  chase.truck->TakenDown({.playSequence = true});
  chase.Run(.1f);
  const Ref<Transform> lookTarget = chase.truck->object->Get<TakedownOpponentData>()->TakedownSequenceOverride->customLookTarget;
  EXPECT_NEAR(lookTarget->Position().z, PositionOf(*chase.truck).z, 3) << "the camera doesn't look at the wreck";

  chase.truck->object->Transform()->SetPosition(chase.Position() + Vector3(0, 4, -20));  // the player has passed the wreck
  chase.Run(.1f);
  EXPECT_GT(lookTarget->Position().z, chase.Position().z) << "the camera looks back";
}

TEST(TruckBoss, ATakedownBehindThePlayerIsFilmedFromAhead) {
  TruckChase chase(/*distanceBehind=*/-40);
  chase.Run(.1f);
  chase.truck->TakenDown({.playSequence = true});
  chase.Run(1);  // until the wreck is filmed
  const Camera& camera = *chase.race->Camera()->Camera();
  EXPECT_EQ(SceneObject::AllInScenes<Debris>().size(), 1u);
  EXPECT_GT(PositionOf(camera).z, chase.Position().z + 4) << "the camera isn't ahead of the player";
  EXPECT_GT(camera.WorldToViewport(chase.Position()).z, 0) << "the player is behind the camera";
  EXPECT_GT(camera.WorldToViewport(PositionOf(*chase.truck)).z, 20) << "the truck isn't in the background";
}

// If a wreck flies through the camera, the game hides its body, which would fill the picture. The truck's trim must be hidden, too.
TEST(TruckBoss, ItsDecorationIsHiddenWhileItFliesThroughTheCamera) {
  TruckChase chase(/*distanceBehind=*/40);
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
  TruckChase chase(/*distanceBehind=*/40);
  const auto countEffects = [&] {
    return std::ranges::count_if(chase.boss->object->Get<TruckBossDamage>()->m_Stages,
        [](const TruckBossDamage::Stage& stage) { return stage.Effect->IsPlaying(); });
  };
  chase.Run(.1f);
  EXPECT_LE(countEffects(), exhausts) << "an intact truck burns";

  chase.truck->ApplyDamage({70, CarDamageFlags::IgnoreCooldown});
  chase.Run(.1f);
  EXPECT_GT(countEffects(), exhausts) << "a damaged truck doesn't burn";
}

TEST(TruckBoss, IsMovedAheadWhenItIsLeftBehind) {
  TruckChase chase(/*distanceBehind=*/-300, /*speed=*/40);
  chase.Run(.1f);
  ASSERT_LT(PositionOf(*chase.truck).z, chase.Position().z);

  chase.boss->SetManagePosition(true);  // TruckChase has switched it off
  chase.Run(.1f);
  EXPECT_NEAR(PositionOf(*chase.truck).z - chase.Position().z, chase.boss->m_AheadDistance, 15);
}

TEST(TruckBoss, AfterARespawnItIsAheadAndDoesNotAttackAtOnce) {
  TruckChase chase(/*distanceBehind=*/80);
  chase.Run(.1f);
  ASSERT_EQ(chase.boss->ProjectileCount(), 1);

  chase.boss->SetManagePosition(true);
  chase.boss->m_InitialVolleyDelay = 1;  // s
  DriftCar::PlayerRespawned(chase.Position());
  EXPECT_EQ(chase.boss->ProjectileCount(), 0);
  EXPECT_NEAR(PositionOf(*chase.truck).z - chase.Position().z, chase.boss->m_AheadDistance / 2, 5);
  chase.Run(.8f);  // less than the delay
  EXPECT_EQ(chase.boss->ProjectileCount(), 0);
}

// A level can contain a spawner, which adds a boss truck at the start of the race.
TEST(TruckBoss, ASpawnerCreatesOneAtTheStart) {
  WholeRace whole({.rivals = 1});
  whole.Load();
  const Ref<TruckBossSpawner> spawner = SceneObject::Create("spawner", whole.race->object)->Add<TruckBossSpawner>();
  spawner->m_Controller = MakeBossController(whole.race->object);

  Ref<DriftCar> shown;  // the opponent whose health the HUD shows
  const Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::racerSpawned) shown = std::any_cast<Ref<DriftCar>>(event.eventObject);
  });
  whole.race->StartRace();

  const Ref<DriftCar> truck = spawner->m_Controller->Car();
  ASSERT_TRUE(truck);
  EXPECT_TRUE(truck->isTakedownTarget);
  EXPECT_EQ(shown, truck) << "the HUD doesn't show the truck's health";
  EXPECT_EQ(whole.race->CarManager()->HowManyRivalCars(), 2) << "the truck isn't an additional opponent";
}
