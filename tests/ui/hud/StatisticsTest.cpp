// The labels that count drifts, jumps and near misses during a race.
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/race/session/GameEngine.h"
#include "tests/race/RaceBench.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/hud/GameHud.h"
#include "tests/ui/hud/Gauges.h"
#include "toolkit/framework/MessagePopup.h"
#include "ui/hud/HUDStatistic.h"

using namespace engine;
using namespace world;
using namespace UI;

TEST_F(GameHud, AStatisticKeepsItsRowWhileOthersComeAndGo) {
  HUDStatistic& label = *screen->object->All<HUDStatistic>(Scope::Descendants, Inactive::Include).front();
  const float row = label.rect.Position().y;
  label.MoveRelativeVertical(50, /*callback=*/nullptr, /*delay=*/.15f);  // a label above has left
  Play(.17);
  label.MoveRelativeVertical(-50);  // and the next one appears
  Play(1);
  EXPECT_NEAR(label.rect.Position().y, row, .1f);
}

TEST_F(GameHud, ANewStatisticDoesNotOverlapTheOneBelow) {
  const auto labels = screen->object->All<HUDStatistic>(Scope::Descendants, Inactive::Include);
  HUDStatistic &before = *labels[0], &next = *labels[1];
  for (HUDStatistic* label : {&before, &next}) label->object->SetActive(true);
  before.MoveRelativeVertical(5 - before.Height());
  next.AnimateIn(nullptr);
  const auto edge = [](HUDStatistic& label, float side) {  // edge of the digits; way: from their middle
    TextLabel& value = *label.object->FindDescendant("Value")->Get<TextLabel>();
    return value.rect.ToScreen()(value.rect.Rect().Center() + Vector2(0, side * value.FontSize() * .37f)).y;
  };
  for (int frame = 0; frame < 20; ++frame) {
    Frames();
    const bool isSeen = edge(next, 1) > edge(next, -1);
    EXPECT_TRUE(!isSeen || edge(before, 1) < edge(next, -1)) << "in frame " << frame;
  }
}

TEST_F(GameHud, ARestartedRaceBeginsWithoutStatistics) {
  const Ref<GameEngine> controller = CreateRace();
  DRace race;
  race.timeLimit = 60;
  Begin(race);
  controller->SetEngineState(ENGINESTATE::running);
  SendHudEvent(HUD_EVENT_TYPE::statsUpdate, 1, Row<DStatsTracking>(Data_Gameplay::StatsTracking().CloseCalls()));
  Frames();
  EXPECT_TRUE(IsShown("CloseCalls"));
  Begin(race);
  EXPECT_FALSE(IsShown("CloseCalls"));
}

TEST_F(GameHud, StatisticsStayInTheirColumnAfterARotation) {
  const Ref<GameEngine> controller = CreateRace();
  DRace race;
  race.timeLimit = 60;
  Begin(race);
  controller->SetEngineState(ENGINESTATE::running);
  const bool wasUpright = engine::Screen::Height() > engine::Screen::Width();
  engine::Screen::SetDeviceSize(wasUpright ? 1920 : 1080, wasUpright ? 1080 : 1920);
  Frames(2);
  SendHudEvent(HUD_EVENT_TYPE::statsUpdate, 1, Row<DStatsTracking>(Data_Gameplay::StatsTracking().CloseCalls()));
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

// The car keeps drifting while it passes others.
TEST_F(GameHud, ADriftIsShownAfterAMinimumTimeAndAsLongAsItLasts) {
  const Row<DStatsTracking> drift = Data_Gameplay::StatsTracking().DriftTime(), close = Data_Gameplay::StatsTracking().CloseCalls();
  const Ref<GameEngine> controller = CreateRace();
  DRace race;
  race.timeLimit = 60;
  Begin(race);
  controller->SetEngineState(ENGINESTATE::running);
  float shownSince = 0, total = 0;
  for (; total < 3; total += .02f) {
    SendHudEvent(HUD_EVENT_TYPE::statsUpdate, total, drift);
    if (total > 1 && total < 1.03f) SendHudEvent(HUD_EVENT_TYPE::statsUpdate, 1, close);
    if (!shownSince && IsShown("DriftTime")) shownSince = total;
    if (total > 1.5f && total < 1.52f) {
      EXPECT_TRUE(IsShown("CloseCalls"));
      EXPECT_GT(std::abs(Find("CloseCalls")->Transform()->Position().y - Find("DriftTime")->Transform()->Position().y), 20);
    }
    Frames();
  }
  EXPECT_NEAR(shownSince, drift->minDisplayValue, .1f);
  EXPECT_NEAR(std::stof(Gauges::Text(Find("DriftTime")->Transform(), "Value")), 3 - shownSince + drift->minDisplayValue, .1f);
  Play(1.5);
  EXPECT_FALSE(IsShown("DriftTime"));
  EXPECT_FALSE(IsShown("CloseCalls"));
}
