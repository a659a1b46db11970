// Gauges that need no cars: they show the position, distance, progress and cash that the tests provide.
#include "game/profile/UserSettingsData.h"
#include "tests/ui/hud/Gauges.h"
#include "ui/hud/gauges/HUDCashBonusDevice.h"
#include "ui/hud/gauges/HUDDistance.h"
#include "ui/hud/gauges/HUDProgressCounter.h"
#include "ui/hud/gauges/HUDRacePosition.h"

using namespace engine;
using namespace world;
using namespace UI;

// ---- position

// The gauge of a player at position 3 of 8.
struct RacePositions : Gauges {
  // Can be created here because the base class is constructed first, so the screen already exists.
  const Ref<HUDRacePosition> gauge = Create<HUDRacePosition>("RacePosition");

  RacePositions() {
    gauge->Initialize();
    SendPosition(3);
    // The first position appears after a frame; only later changes have to wait for the interval.
    Frames();
  }
  static void SendPosition(int position) { SendHudEvent(HUD_EVENT_TYPE::racePositionsUpdate, std::array{position, 8}); }
  std::string ShownPosition() const { return Text(gauge, "ScoreText"); }
  float Scale() const { return Part(gauge, "Value")->Transform()->LocalScale().x; }
  // Runs frames until the gauge shows another position. It changes only at intervals of .25 s.
  void AwaitChange() {
    const std::string oldPosition = ShownPosition();
    // 15 frames are .25 s, one whole interval. The loop ends with the frame that shows the change,
    // so the tests can look at the scale right then. The limit keeps it from running forever if
    // nothing changes.
    for (int frame = 0; frame < 15 && ShownPosition() == oldPosition; ++frame) Frames();
  }
};

TEST_F(RacePositions, ComeWithTheNumberOfCars) {
  EXPECT_EQ(ShownPosition(), "03");
  EXPECT_EQ(Text(gauge, "TargetText"), "08");
}

TEST_F(RacePositions, ChangeAtIntervals) {
  SendPosition(4);
  // Two changes within one interval: position 4 must be skipped, and only the latest one appears.
  SendPosition(2);
  Frames();
  EXPECT_EQ(ShownPosition(), "03") << "a change is shown at once";
  Play(.3);
  EXPECT_EQ(ShownPosition(), "02");
}

TEST_F(RacePositions, GrowForAMomentWhenGained) {
  SendPosition(2);
  AwaitChange();
  EXPECT_GT(Scale(), 1.02f);
  Play(.5);
  EXPECT_EQ(Scale(), 1);
}

TEST_F(RacePositions, DoNotGrowWhenLost) {
  SendPosition(4);
  AwaitChange();
  EXPECT_EQ(ShownPosition(), "04");
  // Checked in the very frame in which the position changes, when a gained position would already
  // have grown.
  EXPECT_EQ(Scale(), 1);
}

// ---- distance

TEST_F(Gauges, DistancesAreInThePlayersUnitAndLanguage) {
  using enum DCopy::eLanguage;
  // The texts show that decimals are cut off, not rounded: 1234.7 m are .767 miles and appear as
  // 0.76.
  const struct {
    DCopy::eLanguage language;
    bool isMetric;
    float meters;
    const char* text;
  } cases[] = {
      {.language = en, .isMetric = true, .meters = 1234.7f, .text = "1.23km"},
      {.language = en, .isMetric = true, .meters = 1010, .text = "1.01km"},  // 1.01 as a float is 1.00999…
      {.language = en, .isMetric = false, .meters = 1234.7f, .text = "0.76mi"},
      {.language = de, .isMetric = true, .meters = 1234.7f, .text = "1,23km"},
  };
  for (const auto& [language, isMetric, meters, text] : cases) {
    DCopy::SetLanguage(language);
    UserSettingsData::SetMetricUnits(isMetric);
    // Each case gets a new gauge, created only after its language and unit are set.
    const Ref<HUDDistance> distance = Create<HUDDistance>("Distance");
    distance->Initialize();
    SendHudEvent(HUD_EVENT_TYPE::increasedProgress, meters);
    // The number is split over two labels and the unit has a third, so they are joined for the
    // comparison.
    EXPECT_EQ(Text(distance, "Left") + Text(distance, "Right") + Text(distance, "Unit"), text);
  }
}

// ---- progress through the race

struct ProgressCounters : Gauges {
  const Ref<HUDProgressCounter> counter = Create<HUDProgressCounter>("Progress");

  ProgressCounters() { counter->Initialize(); }
  std::string TextAt(float progress) {  // progress: 0 to 1
    counter->UpdateValue(progress);
    return Text(counter, "ValueText");
  }
};

TEST_F(ProgressCounters, RoundUp) {
  EXPECT_EQ(TextAt(.004f), "01%");
  EXPECT_EQ(TextAt(1), "100%");
}

TEST_F(ProgressCounters, BeginAtZeroInTheMiddleOfTheTrack) {
  counter->AddOffset();
  EXPECT_EQ(TextAt(.2f), "00%");
  // The first progress, .2, has become the start. Of the remaining .8, half is done at .6: (.6 -
  // .2) / .8 = .5.
  EXPECT_EQ(TextAt(.6f), "50%");
  EXPECT_EQ(TextAt(1), "100%");
}

TEST_F(ProgressCounters, ReachTheirEndFromAnyStart) {
  for (int startPercent = 2; startPercent < 100; ++startPercent) {
    // Resets the counter, so that the start of the previous pass isn't kept.
    counter->Initialize();
    counter->AddOffset();
    TextAt(float(startPercent) / 100);  // the first progress counts as the start
    // The counter rounds up, so a tiny error in the division could turn the end into 101%. That
    // depends on the start, which is why all whole percentages from 2 to 99 are tried.
    EXPECT_EQ(TextAt(1), "100%") << "from " << startPercent << " %";
  }
}

// ---- cash

struct CashCounters : Gauges {
  const Ref<HUDCashBonusDevice> cash = Create<HUDCashBonusDevice>("CashBonus");

  bool IsShown() const { return Part(cash, "Container")->IsActive(); }
  int Amount() const { return std::stoi(Text(cash, "ValueText")); }  // the text is "+100", for example
};

TEST_F(CashCounters, StayHiddenWithoutCash) {
  cash->Play(0);
  EXPECT_FALSE(IsShown());
}

TEST_F(CashCounters, AddCashThatIsWonWhileTheyCount) {
  cash->Play(100);
  // Stops in the middle of the count, which is over within 1.2 s.
  Play(.4);
  const int counted = Amount();
  EXPECT_THAT(counted, testing::AllOf(testing::Gt(0), testing::Lt(100)));
  cash->Play(50);
  // No frame has passed since the second win, so the amount must be exactly the same. The count
  // then goes on to 100 + 50 = 150.
  EXPECT_EQ(Amount(), counted) << "the count begins again";
  Play(1.2);
  EXPECT_EQ(Amount(), 150);
}

TEST_F(CashCounters, BeginAgainAfterACount) {
  cash->Play(10);
  Play(1.2);
  EXPECT_EQ(Amount(), 10);
  // The first count is over, so this one starts from zero and ends at 20, not at 30 as it would if
  // the cash came during the count.
  cash->Play(20);
  Play(1.2);
  EXPECT_EQ(Amount(), 20) << "the earlier cash is counted again";
  Play(2.5);
  EXPECT_FALSE(IsShown());
}
