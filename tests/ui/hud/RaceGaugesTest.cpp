// Gauges that follow the cars of a race: speed, boost, fury, the map, dirt on the lens.
#include "game/profile/UserSettingsData.h"
#include "game/race/takedowns/FuryMode.h"
#include "tests/ui/hud/RaceGauges.h"
#include "ui/hud/gauges/HUDBoostBar.h"
#include "ui/hud/gauges/HUDFuryMode.h"
#include "ui/hud/gauges/HUDLensDirt.h"
#include "ui/hud/gauges/HUDSpeedo.h"
#include "ui/hud/gauges/UITrackMap.h"

using namespace engine;
using namespace UI;
using KovraEngine::DriftCar;
using KovraEngine::Gameplay::EndlessTakedown::FuryMode, KovraEngine::Gameplay::EndlessTakedown::FuryModeState;

// ---- speed

struct Speedos : RaceGauges {
  const Ref<HUDSpeedo> speedo = Create<HUDSpeedo>("Speedo");

  // Reads the number from the label, so the label must begin with digits; std::stoi throws
  // otherwise.
  int ShownSpeed() const { return std::stoi(Text(speedo, "ValueText")); }
  // Binds the speedo and lets the car drive for a moment at about the given speed. The units have
  // to be set before this call, as the text is read right after it.
  void BindAt(float metersPerSecond) {
    speedo->Bind(player);
    SetSpeed(metersPerSecond);
    Run(.3f);
    speedo->UpdateValue();  // otherwise it may show the speed of a tenth of a second ago
  }
};

TEST_F(Speedos, ShowKilometersPerHour) {
  UserSettingsData::SetMetricUnits(true);
  BindAt(50);
  // Compared with the car's own value and not with 50 m/s = 180 km/h, because the speed may change
  // while the race runs.
  EXPECT_EQ(ShownSpeed(), Handling().VisualSpeed());
}

TEST_F(Speedos, ShowMilesPerHour) {
  UserSettingsData::SetMetricUnits(false);
  BindAt(50);
  constexpr float milesPerKilometer = .621371f;
  // The conversion drops the fraction instead of rounding: 180 km/h are 111.85 mph, shown as 111.
  EXPECT_EQ(ShownSpeed(), int(float(Handling().VisualSpeed()) * milesPerKilometer));
  EXPECT_EQ(Text(speedo, "UnitText"), "mph");
}

TEST_F(Speedos, ShowZeroForAWreck) {
  BindAt(50);
  // Only the flag changes, not the speed, so the zero has to come from the crash.
  player->DidCrash = true;
  speedo->UpdateValue();
  EXPECT_EQ(ShownSpeed(), 0);
}

// ---- boost

// The boost bar of a car with an empty meter.
struct BoostBars : RaceGauges {
  using State = HUDBoostBar::BarState;
  const Ref<HUDBoostBar> bar = Create<HUDBoostBar>("BoostBar");

  // The meter is emptied before the bar is bound, so the bar starts in its empty state.
  BoostBars() {
    Handling().RefillBoost(0);
    bar->Bind(player);
  }
  // Sets the meter, then runs the race for a moment so that the bar can follow.
  void Fill(float boost) {  // boost: 0 to 1
    Handling().RefillBoost(boost);
    Run(.3f);
  }
  // The index counts from 0, in the order of the children.
  float SegmentAlpha(size_t index) const { return Part(bar, "Segments")->Children()[index]->Get<Graphic>()->Alpha(); }
};

TEST_F(BoostBars, FillInStages) {
  EXPECT_EQ(bar->State(), State::Empty);
  Fill(.14f);
  EXPECT_EQ(bar->State(), State::Stage1);
  Fill(.6f);
  EXPECT_EQ(bar->State(), State::Stage2);
  Fill(1);
  EXPECT_EQ(bar->State(), State::Full);
}

// The meter is 14 % full, so 4.2 of the 30 segments are lit. It also refills a little by itself.
TEST_F(BoostBars, LightTheirSegmentsOneByOne) {
  Fill(.14f);
  EXPECT_NEAR(SegmentAlpha(3), 1, .01f);
  // Segments 0 to 3 are fully lit and take 4 of the 4.2. The fifth gets the remaining .2 and
  // whatever the meter has refilled, hence the wide range from .1 to .9.
  EXPECT_NEAR(SegmentAlpha(4), .5f, .4f);
  EXPECT_NEAR(SegmentAlpha(5), 0, .01f);
}

TEST_F(BoostBars, AdaptToTheirSizeAfterARotation) {
  Fill(1);
  constexpr float newWidth = 700;  // units
  RectOf(*bar->object).SetSizeDelta({newWidth, 48});
  Run(.5f);
  // The meter is full, so the fill should span nearly the whole new width.
  EXPECT_NEAR(RectOf(*Part(bar, "Fill")).Width(), newWidth, 20);
}

TEST_F(BoostBars, BurnDownWhileTheCarBoosts) {
  Fill(1);
  Handling().TriggerBoost();
  Run(.1f);
  EXPECT_EQ(bar->State(), State::Burndown);
  // The segments are hidden while the bar burns down.
  EXPECT_EQ(SegmentAlpha(0), 0);
  Handling().EndBoost({.resetMeter = true});
  Handling().RefillBoost(0);
  Run(.5f);
  // Not Empty, although the meter was just set to 0: it has refilled a little by itself in the
  // half second since.
  EXPECT_EQ(bar->State(), State::Stage1);
  EXPECT_EQ(bar->object->Transform()->LocalScale().x, 1) << "the bar keeps the size of the boost";
}

// ---- fury

// The fury meter: a ring that fills clockwise from the top.
struct FuryMeters : RaceGauges {
  using State = HUDFuryMode::BarState;
  // A reference into the component on the player's car, so changes made here are what the meter
  // reads.
  FuryModeState& fury = player->object->Add<FuryMode>()->State();
  const Ref<HUDFuryMode> meter = Create<HUDFuryMode>("FuryMode");

  FuryMeters() {
    // Otherwise a full pool would start the fury by itself, and the tests want to start it by
    // hand.
    fury.AutoStartOnMaxPool = false;
    meter->Bind(race);
  }
};

TEST_F(FuryMeters, FillTheirRing) {
  EXPECT_EQ(meter->State(), State::Empty);
  fury.SetPool(fury.PoolMax() / 4);
  // Skips the animation, so that the ring can be measured at once.
  meter->UpdateState(Transition::Instant);
  EXPECT_EQ(meter->State(), State::Filling);
  EXPECT_NEAR(Part(meter, "ProgressFill")->Get<Image>()->FillAmount(), .25f, .01f);
  constexpr float ringRadius = 56.5f;  // units, as in HUDFuryMode::PlaceRingEnds
  const Vector2 ringEnd = RectOf(*Part(meter, "ProgressEnd")).AnchoredPosition();
  // A quarter turn clockwise from the top points to the right, where x equals the radius of 56.5
  // and would be 0 at the top or the bottom.
  EXPECT_NEAR(ringEnd.x, ringRadius, .5f) << "a quarter of the ring doesn't end at the right";
}

TEST_F(FuryMeters, BurnDownDuringTheFury) {
  fury.SetPoolPercentage(1);
  fury.Start();
  EXPECT_EQ(meter->State(), State::Burndown);
  fury.Stop();
  EXPECT_NE(meter->State(), State::Burndown);
  // The meter trembles by moving its container, which has to be back in its place after the fury.
  EXPECT_EQ(Part(meter, "Container")->Transform()->LocalPosition().x, 0) << "the meter still trembles";
}

// ---- the map

// The map of a race with two rivals.
struct TrackMaps : RaceGauges {
  // The rivals are declared before the map and thus exist when the constructor binds it.
  const Ref<DriftCar> rival = AddRivalAt(40);
  const Ref<DriftCar> otherRival = AddRivalAt(80);
  const Ref<UITrackMap> map = Create<UITrackMap>("TrackMap");

  TrackMaps() { map->Bind(player); }
  const auto& Markers() const { return Part(map, "Middle")->Children(); }
  // Counts only markers that are switched on and named for other cars. Markers that are kept for
  // reuse stay among the children but are left out.
  auto MarkedCars() const {
    return std::ranges::count_if(
        Markers(), [](auto& marker) { return marker->IsSwitchedOn() && marker->name.starts_with("otherCar"); });
  }
};

TEST_F(TrackMaps, HaveTheSameScaleInBothDirections) {
  // The road leads towards +z, which is up on the map, while +x is to the right. Equal distances
  // of 20 m must give equal lengths.
  const Vector2 ahead = map->GetPositionOnMap(Position() + Vector3(0, 0, 20));
  const Vector2 toTheRight = map->GetPositionOnMap(Position() + Vector3(20, 0, 0));
  EXPECT_GT(ahead.y, 0);
  EXPECT_NEAR(ahead.y, toTheRight.x, .001f);
}

TEST_F(TrackMaps, MarkOtherCarsUntilTheyAreTakenDown) {
  EXPECT_EQ(MarkedCars(), 2);
  otherRival->DidGetTakenDown = true;
  map->UpdateMap();
  EXPECT_EQ(MarkedCars(), 1);
}

TEST_F(TrackMaps, FollowCarsThatComeAndGo) {
  // The car itself stays in the race; the event alone removes its marker, and the next one brings
  // it back.
  SendHudEvent(HUD_EVENT_TYPE::racerDespawned, otherRival);
  EXPECT_EQ(MarkedCars(), 1);
  SendHudEvent(HUD_EVENT_TYPE::racerSpawned, otherRival);
  EXPECT_EQ(MarkedCars(), 2);
}

TEST_F(TrackMaps, ReuseTheirMarkers) {
  // Includes markers that are switched off, so any marker created by the second Bind would raise
  // the number.
  const size_t created = Markers().size();
  map->Unbind();
  map->Bind(player);
  EXPECT_EQ(Markers().size(), created);
}

// ---- dirt on the lens

// The lens of the camera, with blots after hard landings.
struct LensDirts : RaceGauges {
  const Ref<HUDLensDirt> lens = Create<HUDLensDirt>("LensDirt");

  // Counts the active children only, since blots that have faded are switched off.
  auto Blots() const {
    return std::ranges::count_if(lens->object->Children(), [](auto& blot) { return blot->IsActive(); });
  }
  static void LandPlayer(float force) { SendHudEvent(HUD_EVENT_TYPE::land, std::pair(/*isPlayer=*/true, force)); }
  static void LandRival(float force) { SendHudEvent(HUD_EVENT_TYPE::land, std::pair(/*isPlayer=*/false, force)); }
};

TEST_F(LensDirts, FollowHardLandingsOfThePlayer) {
  // Harder than the player's landing below, which does leave blots. So it is the car that matters
  // here, not the force.
  LandRival(3);
  EXPECT_EQ(Blots(), 0);
  LandPlayer(0);
  EXPECT_EQ(Blots(), 0);
  LandPlayer(2);
  EXPECT_GT(Blots(), 2);
}

TEST_F(LensDirts, IgnoreFurtherLandingsUntilTheyAreGone) {
  LandPlayer(2);
  const auto firstBlots = Blots();
  Run(1);
  LandPlayer(2);
  EXPECT_EQ(Blots(), firstBlots);
  // 4 s after the first landing, but only 3 s after the second, which must not have prolonged the
  // blots.
  Run(3);
  EXPECT_EQ(Blots(), 0);
  LandPlayer(2);
  EXPECT_GT(Blots(), 2);
}

TEST_F(LensDirts, DisappearWithTheHud) {
  LandPlayer(2);
  // Switching the lens off has to clear the blots, or they would reappear when it is switched on
  // again.
  lens->object->SetActive(false);
  lens->object->SetActive(true);
  EXPECT_EQ(Blots(), 0);
}
