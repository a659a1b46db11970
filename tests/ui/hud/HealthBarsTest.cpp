// The health bars above cars, and the panel that shows the player's own health.
#include "tests/ui/hud/CarPanels.h"
#include "ui/hud/markers/HUDFloatingInfoHealthBar.h"

using namespace engine;
using namespace UI;
using KovraEngine::DriftCar;

// AddHealth takes a change, not a new value, so the difference is passed: 40 for a car at 100 adds
// -60, and 100 for a car at 40 adds 60.
static void SetHealth(DriftCar& car, float health) { car.AddHealth(health - car.Health()); }  // health: of 100

// ---- a bar on its own

struct HealthBars : RaceGauges {
  const Ref<HUDFloatingInfoHealthBar> bar = Create<HUDFloatingInfoHealthBar>("health-bar");
  const Ref<DriftCar> rival = AddRivalAt(60);

  float Alpha() const { return bar->object->Get<CanvasGroup>()->Alpha(); }
  bool IsFlashing() const { return Part(bar, "Flash")->IsActive(); }
};

TEST_F(HealthBars, AppearWithAHitAndFadeWhileTheCarIsHealthy) {
  bar->Bind(rival);
  EXPECT_EQ(Alpha(), 0);
  // 80 counts as healthy: the hit shows the bar, but 2.6 s later it has faded again.
  SetHealth(*rival, 80);
  Run(.1f);
  EXPECT_EQ(Alpha(), 1);
  EXPECT_TRUE(IsFlashing());
  Run(2.5f);
  EXPECT_EQ(Alpha(), 0);
}

TEST_F(HealthBars, StayWhileTheHealthIsLow) {
  // The width of the whole bar is the measure for its fill: at 40 of 100 the fill must be .4 of
  // it, give or take one unit.
  const float fullWidth = RectOf(*bar->object).Width();
  bar->Bind(rival);
  SetHealth(*rival, 40);
  // This is longer than the 2.6 s after which the bar of a car at 80 is gone, so an alpha of 1
  // means that the low health holds it.
  Run(3);
  EXPECT_EQ(Alpha(), 1);
  EXPECT_NEAR(RectOf(*Part(bar, "Fill")).Width(), .4f * fullWidth, 1);
}

TEST_F(HealthBars, CanStayWhileTheCarIsHealthy) {
  bar->AlwaysShow = true;
  bar->Bind(rival);
  Run(3);
  EXPECT_EQ(Alpha(), 1);
}

TEST_F(HealthBars, DoNotFlashForARepair) {
  // The damage comes before Bind, and the bar then runs for .1 s at 40, so the rise to 100 is the
  // only change it sees.
  SetHealth(*rival, 40);
  bar->Bind(rival);
  Run(.1f);
  SetHealth(*rival, 100);
  Run(.1f);
  EXPECT_FALSE(IsFlashing());
}

// Panels and their bars are used again for other cars.
TEST_F(HealthBars, DoNotFlashWhenTheyChangeToADamagedCar) {
  const Ref<DriftCar> damagedRival = AddRivalAt(80);
  // The second car is damaged before its bar is bound. The step from 100 to 40 is then a
  // difference between two cars, not a hit.
  SetHealth(*damagedRival, 40);
  bar->Bind(rival);
  Run(.1f);
  bar->Bind(damagedRival);
  // No frame runs after Bind, so this checks the state that Bind itself leaves.
  EXPECT_FALSE(IsFlashing());
}

// ---- the panel above the player's car

struct PlayerPanels : CarPanels {
  // Rules have to be changed before this call, as the test with the damage limit does.
  void BeginRace() {
    manager->Add(&rules, player);
    race->SetEngineState(ENGINESTATE::starting);
    race->SetEngineState(ENGINESTATE::running);
    Run(1);
  }
  Ref<HUDFloatingInfoPlayer> Panel() const { return manager->PlayerInfo(); }
  Ref<HUDFloatingInfoHealthBar> HealthBar() const { return Panel()->object->Get<HUDFloatingInfoHealthBar>(Scope::Descendants); }
  float HealthBarAlpha() const { return HealthBar()->object->Get<CanvasGroup>()->Alpha(); }
};

TEST_F(PlayerPanels, HideTheHealthOfAnUndamagedCar) {
  BeginRace();
  EXPECT_EQ(HealthBarAlpha(), 0);
}

TEST_F(PlayerPanels, ShowHowMuchDamageTheRaceAllows) {
  rules.damageLimit = .3f;
  BeginRace();
  EXPECT_EQ(HealthBarAlpha(), 1) << "an undamaged car has no health bar";
  const float markerX = RectOf(*Part(Panel(), "DamageLimitMarker")).AnchoredPosition().x;
  // A limit of .3 lets the health fall to .7, so the marker stands at 70% of the width: at 140 on
  // a bar 200 wide.
  EXPECT_NEAR(markerX, (1 - rules.damageLimit) * RectOf(*HealthBar()->object).Width(), 1);
}

TEST_F(PlayerPanels, WarnOfLowHealthUntilSomeIsGained) {
  BeginRace();
  EXPECT_FALSE(Part(Panel(), "LowHealthIndicator")->IsActive());
  SetHealth(*player, 20);
  Run(.1f);
  EXPECT_TRUE(Part(Panel(), "LowHealthIndicator")->IsActive());
  // The test leaves the car's health at 20, so the warning has to give way to the display of the
  // gain and not to a repair.
  Panel()->ShowHealthGain(10);
  Run(.3f);
  EXPECT_EQ(Text(Panel(), "HealthGainText"), "+10%");
  EXPECT_FALSE(Part(Panel(), "LowHealthIndicator")->IsActive()) << "the warning covers the health gain";
}
