// The bombs that the boss truck throws at the player's car behind it. TruckBossTest.cpp tests the truck.
#include <unordered_set>
#include "game/data/sheets/audio/sounds.h"
#include "game/race/effects/EffectsManager.h"
#include "game/race/setpieces/TruckBossAttackController.h"
#include "tests/race/setpieces/TruckChase.h"

using namespace engine;
using namespace KovraEngine;

// Returns the truck's bomb; null if there is none.
static Ref<TruckBossProjectile> FindBomb() { return SceneObject::FindInScenes<TruckBossProjectile>(); }

TEST(TruckBombs, AreThrownAtAPlayerCloseBehind) {
  const struct {
    float distanceBehind;  // see TruckChase
    bool attacks;
  } cases[] = {
      {.distanceBehind = 5, .attacks = false},
      {.distanceBehind = 40, .attacks = true},
      {.distanceBehind = 90, .attacks = true},
      {.distanceBehind = 150, .attacks = false},
      {.distanceBehind = -50, .attacks = false},
  };
  for (const auto& [distanceBehind, attacks] : cases) {
    Reset();
    TruckChase chase(distanceBehind);
    chase.RunOneFrame();
    EXPECT_EQ(chase.boss->ProjectileCount(), attacks ? 1 : 0) << distanceBehind;
    EXPECT_EQ(Data_Audio::sounds().HelicopterMissileFire()->IsPlaying(), attacks) << distanceBehind;
  }
}

TEST(TruckBombs, LandAheadOfThePlayer) {
  const struct {
    float distanceBehind;   // see TruckChase
    float landingDistance;  // m from the launcher to the place where the bomb lands
  } cases[] = {
      {.distanceBehind = 40, .landingDistance = 0},  // falls straight down
      {.distanceBehind = 80, .landingDistance = 20},
  };
  for (const auto& [distanceBehind, landingDistance] : cases) {
    Reset();
    TruckChase chase(distanceBehind);
    chase.RunOneFrame();
    const Ref<TruckBossProjectile> bomb = FindBomb();
    ASSERT_TRUE(bomb);
    const float launchZ = PositionOf(*bomb).z;
    constexpr float landingHeight = .9f;  // m; the bomb has landed once it is lower
    chase.RunUntil([&] { return !bomb || PositionOf(*bomb).y < landingHeight; }, 1.5f);
    ASSERT_TRUE(bomb);
    EXPECT_NEAR(launchZ - PositionOf(*bomb).z, landingDistance, 4) << distanceBehind;
  }
}

TEST(TruckBombs, CannotChangeTheirFlightTimeAfterTheLaunch) {
  TruckChase chase(/*distanceBehind=*/40);
  chase.RunOneFrame();
  const Ref<TruckBossProjectile> bomb = FindBomb();
  ASSERT_TRUE(bomb);
  EXPECT_THROW(bomb->SetTravelDuration(1), std::logic_error);
}

TEST(TruckBombs, FlashAndExplodeAsThePlayerPasses) {
  constexpr float speed = 70;  // m/s
  TruckChase chase(/*distanceBehind=*/90, speed);
  chase.RunOneFrame();
  const Ref<TruckBossProjectile> bomb = FindBomb();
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
  EXPECT_FALSE(bomb) << "the bomb doesn't explode";
  EXPECT_NEAR(distanceAhead, 0, 25);
  EXPECT_TRUE(hasFlashed) << "the bomb explodes without a warning";
  EXPECT_EQ(EffectsManager::Instance()->HowManyActive(), 1);
}

TEST(TruckBombs, ShakeTheCameraOnlyIfTheirExplosionIsVisible) {
  for (const float distanceAhead : {25.f, -60.f}) {  // m from the player to the explosion: in the picture, and behind the camera
    Reset();
    TruckChase chase(/*distanceBehind=*/80);
    chase.boss->Unbind();  // the truck throws no bombs of its own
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

TEST(TruckBombs, AreThrownInVolleysWithABreak) {
  TruckChase chase(/*distanceBehind=*/60);
  chase.boss->m_ProjectilesPerVolley = {3, 4};  // always 3, since the maximum is exclusive
  chase.boss->m_VolleyFrequency = {60, 60};     // s between volleys; longer than this test
  chase.boss->m_ProjectileDamage = 0;
  std::unordered_set<Ref<TruckBossProjectile>> thrown;
  for (int frame = 0; frame < 360; ++frame) {
    chase.player->Handling()->SetVelocity(Vector3Zero);
    chase.RunOneFrame();
    for (const auto& bomb : SceneObject::AllInScenes<TruckBossProjectile>()) thrown.insert(bomb);
  }
  EXPECT_EQ(thrown.size(), 3u);
}

TEST(TruckBombs, RemainDuringAPauseButNotAfterARestart) {
  TruckChase chase(/*distanceBehind=*/80);
  chase.Run(.1f);
  ASSERT_EQ(chase.boss->ProjectileCount(), 1);
  GameEvents::BroadcastStateChanged({ENGINESTATE::running, ENGINESTATE::paused});
  GameEvents::BroadcastStateChanged({ENGINESTATE::paused, ENGINESTATE::running});
  EXPECT_EQ(chase.boss->ProjectileCount(), 1);

  GameEvents::BroadcastStateChanged({ENGINESTATE::running, ENGINESTATE::raceIntro});
  EXPECT_EQ(chase.boss->ProjectileCount(), 0);
  chase.Run(1);
  EXPECT_EQ(chase.boss->ProjectileCount(), 0);
}

// A truck can also have an attack controller, which fires missiles at marked positions.
TEST(TruckMissiles, StartAtTheLauncher) {
  TruckChase chase(/*distanceBehind=*/80);
  const Owned<SceneObject> attackTemplate = SceneObject::CreateTemplate("attack");
  attackTemplate->Add<TruckBossAttackController>()->m_ProjectileData.ProjectileTemplate =
      Resources::Load<Gameplay::FormationAttackProjectile>("Race/GunshipMissile");
  const Ref<TruckBossAttackController> attack = attackTemplate->Copy(chase.race->object)->Get<TruckBossAttackController>();
  attack->Bind(chase.boss);
  const auto missile = attack->LaunchProjectile({0, 0, chase.launcherZ - 50});
  ASSERT_TRUE(missile);
  EXPECT_NEAR(PositionOf(*missile).z, chase.launcherZ, 1);
}
