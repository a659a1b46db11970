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
  label.MoveRelativeVertical(50, /*delay=*/.15f);  // a label above has left
  Play(.17);
  label.MoveRelativeVertical(-50);  // and the next one appears
  Play(1);
  EXPECT_NEAR(label.rect.Position().y, row, .1f);
}

TEST_F(GameHud, ANewStatisticDoesNotOverlapTheOneBelow) {
  const auto labels = screen->object->All<HUDStatistic>(Scope::Descendants, Inactive::Include);
  HUDStatistic &before = *labels[0], &next = *labels[1];
  for (HUDStatistic* label : {&before, &next}) label->object->SetActive(true);
  constexpr float overlap = 5;  // units, as in HUDStatisticsManager
  before.MoveRelativeVertical(overlap - before.Height());
  next.AnimateIn(nullptr);
  const auto edge = [](HUDStatistic& label, float side) {  // upper (1) or lower (-1) edge of the digits, in pixels
    constexpr float halfDigitHeight = .37f;                // share of the font size
    TextLabel& value = *label.object->FindDescendant("Value")->Get<TextLabel>();
    return value.rect.ToScreen()(value.rect.Rect().Center() + Vector2(0, side * value.FontSize() * halfDigitHeight)).y;
  };
  for (int frame = 0; frame < 20; ++frame) {
    Frames();
    const bool isSeen = edge(next, 1) > edge(next, -1);  // the label grows from a height of 0
    if (isSeen) {
      EXPECT_LT(edge(before, 1), edge(next, -1)) << "in frame " << frame;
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
  EXPECT_TRUE(IsShown("CloseCalls")) << "the first near miss of the new race is shown";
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
  EXPECT_EQ(Gauges::Text(&label, "Value"), "1,25s");
}

TEST_F(RaceStatistics, ADriftIsShownAfterAMinimumTimeAndAsLongAsItLasts) {
  const Row<DStatsTracking> drift = Data_Gameplay::StatsTracking().DriftTime();
  constexpr float duration = 3;  // s
  std::optional<float> shownSince;
  for (float time = 0; time < duration; time += .02f) {
    Report(drift, time);
    if (!shownSince && IsShown("DriftTime")) shownSince = time;
    Frames();
  }
  ASSERT_TRUE(shownSince);
  EXPECT_NEAR(*shownSince, drift->minDisplayValue, .1f);
  const float shownValue = std::stof(Gauges::Text(Find("DriftTime")->Transform(), "Value"));
  EXPECT_NEAR(shownValue, drift->minDisplayValue + duration - *shownSince, .1f);
  Play(1.5);
  EXPECT_FALSE(IsShown("DriftTime"));
}

TEST_F(RaceStatistics, ANearMissDuringADriftGetsALabelOfItsOwn) {
  for (float time = 0; time < 1.5f; time += .02f) {
    Report(Data_Gameplay::StatsTracking().DriftTime(), time);
    if (time > 1) Report(NearMisses(), 1);
    Frames();
  }
  ASSERT_TRUE(IsShown("CloseCalls"));
  const auto height = [&](const char* label) { return Find(label)->Transform()->Position().y; };  // pixels
  EXPECT_GT(std::abs(height("CloseCalls") - height("DriftTime")), 20);
}
