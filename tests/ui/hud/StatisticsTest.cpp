// The labels that count drifts, jumps and near misses during a race.
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/race/session/GameEngine.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/hud/GameHud.h"
#include "tests/ui/hud/Gauges.h"
#include "ui/hud/HUDStatistic.h"

using namespace engine;
using namespace world;
using namespace UI;

TEST_F(GameHud, AStatisticKeepsItsRowWhileOthersComeAndGo) {
  HUDStatistic& label = *screen->object->All<HUDStatistic>(Scope::Descendants, Inactive::Include).front();
  const float row = label.rect.Position().y;
  constexpr float distance = 50;                // units
  constexpr float delay = .15f;                 // s
  label.MoveRelativeVertical(distance, delay);  // a label above has left
  Play(delay + .02);                            // the movement has just begun
  label.MoveRelativeVertical(-distance);        // another label appears above
  Play(1);
  EXPECT_NEAR(label.rect.Position().y, row, .1f);
}

TEST_F(GameHud, ANewStatisticDoesNotOverlapTheOneBelow) {
  const auto labels = screen->object->All<HUDStatistic>(Scope::Descendants, Inactive::Include);
  HUDStatistic &below = *labels[0], &added = *labels[1];
  for (HUDStatistic* label : {&below, &added}) label->object->SetActive(true);
  constexpr float overlap = 5;                           // units, as in HUDStatisticsManager
  below.MoveRelativeVertical(overlap - below.Height());  // makes room for the new label, like HUDStatisticsManager
  added.AnimateIn(nullptr);

  // Edges of the digits on the screen, in pixels
  const auto edge = [](HUDStatistic& label, float halfHeight) {  // halfHeight: share of the font size
    TextLabel& value = *label.object->FindDescendant("Value")->Get<TextLabel>();
    return value.rect.ToScreen()(value.rect.Rect().Center() + Vector2(0, halfHeight * value.FontSize())).y;
  };
  constexpr float halfDigitHeight = .37f;  // share of the font size
  const auto top = [&](HUDStatistic& label) { return edge(label, halfDigitHeight); };
  const auto bottom = [&](HUDStatistic& label) { return edge(label, -halfDigitHeight); };
  for (int frame = 0; frame < 20; ++frame) {
    Frames();
    const bool isAddedVisible = top(added) > bottom(added);  // the label grows from a height of 0
    if (isAddedVisible) {
      EXPECT_LT(top(below), bottom(added)) << "in frame " << frame;
    }
  }
}

// A running race, which reports statistics.
struct RaceStatistics : GameHud {
  DRace race;

  RaceStatistics() {
    race.timeLimit = 60;
    const Ref<GameEngine> controller = CreateRace();
    Begin(race);
    controller->SetEngineState(ENGINESTATE::running);
  }
  static void Report(Row<DStatsTracking> stat, float total) { SendHudEvent(HUD_EVENT_TYPE::statsUpdate, total, stat); }
  static Row<DStatsTracking> NearMisses() { return Data_Gameplay::StatsTracking().CloseCalls(); }
};

TEST_F(RaceStatistics, ARestartedRaceBeginsWithoutStatistics) {
  Report(NearMisses(), 1);
  Frames();
  EXPECT_TRUE(IsShown("CloseCalls"));
  Begin(race);
  EXPECT_FALSE(IsShown("CloseCalls"));
  Report(NearMisses(), 1);
  Frames();
  EXPECT_TRUE(IsShown("CloseCalls")) << "the first near miss of the new race isn't shown";
}

TEST_F(RaceStatistics, StatisticsStayInTheirColumnAfterARotation) {
  const bool wasUpright = engine::Screen::Height() > engine::Screen::Width();
  engine::Screen::SetDeviceSize(wasUpright ? 1920 : 1080, wasUpright ? 1080 : 1920);
  Frames(2);
  Report(NearMisses(), 1);
  Frames(2);
  const Ref<RectTransform> column = Find("Statistics")->Get<RectTransform>(), label = Find("CloseCalls")->Get<RectTransform>();
  ASSERT_TRUE(label->object->IsActive());
  EXPECT_LT(Distance(label->ToScreen()(label->Rect().Center()), column->ToScreen()(column->Rect().Center())), 1);
}

TEST_F(GameHud, StatisticsAreWrittenInThePlayersLanguage) {
  DCopy::SetLanguage(DCopy::eLanguage::de);
  HUDStatistic& label = *screen->object->All<HUDStatistic>(Scope::Descendants, Inactive::Include).front();
  label.Init(Data_Gameplay::StatsTracking().AirTime());
  label.SetValue(1.25f);
  EXPECT_EQ(TextOf(label.object, "Value"), "1,25s");
}

TEST_F(RaceStatistics, ADriftIsShownAfterAMinimumTimeAndAsLongAsItLasts) {
  const Row<DStatsTracking> drift = Data_Gameplay::StatsTracking().DriftTime();
  constexpr float duration = 3;  // s
  std::optional<float> shownSince;
  for (float time = 0; time < duration; time += float(frameTime)) {
    Report(drift, time);
    if (!shownSince && IsShown("DriftTime")) shownSince = time;
    Frames();
  }
  ASSERT_TRUE(shownSince);
  EXPECT_NEAR(*shownSince, drift->minDisplayValue, .1f);
  const float shownValue = std::stof(TextOf(Find("DriftTime"), "Value"));
  // The label appears with the minimum value, and then counts the seconds.
  const float expectedValue = drift->minDisplayValue + duration - *shownSince;
  EXPECT_NEAR(shownValue, expectedValue, .1f);
  Play(1.5);
  EXPECT_FALSE(IsShown("DriftTime"));
}

TEST_F(RaceStatistics, ANearMissDuringADriftGetsALabelOfItsOwn) {
  for (float time = 0; time < 1.5f; time += float(frameTime)) {
    Report(Data_Gameplay::StatsTracking().DriftTime(), time);
    if (time > 1) Report(NearMisses(), 1);
    Frames();
  }
  ASSERT_TRUE(IsShown("CloseCalls"));
  const auto height = [&](const char* label) { return Find(label)->Transform()->Position().y; };  // pixels
  EXPECT_GT(std::abs(height("CloseCalls") - height("DriftTime")), 20);
}
