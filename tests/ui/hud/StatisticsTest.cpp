#include "engine/animation/Animator.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/profile/UserProgressData.h"
#include "game/race/cinematics/CinematicCutscene.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/tutorials/TutorialSystem.h"
#include "game/services/AdsManager.h"
#include "tests/race/RaceBench.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/hud/GameHud.h"
#include "tests/ui/hud/Gauges.h"
#include "toolkit/framework/MessagePopup.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/hud/GameHUDModule.h"
#include "ui/hud/GameScreen.h"
#include "ui/hud/HUDStatistic.h"
#include "ui/hud/PauseScreenModule.h"
#include "ui/hud/markers/HUDFloatingInfoManager.h"

// The labels that count drifts, jumps and near misses during a race.

using namespace engine;
using namespace world;
using namespace UI;
using UI::Popups::MessagePopup;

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
  const Ref<GameEngine> controller = SceneObject::Create("race")->Add<GameEngine>();
  DRace race;
  race.timeLimit = 60;
  Begin(race);
  controller->SetEngineState(ENGINESTATE::running);
  SendHudEvent(HUD_EVENT_TYPE::statsUpdate, 1, Row<DStatsTracking>(Data_Gameplay::StatsTracking().CloseCalls()));
  Frames();
  EXPECT_TRUE(Find("CloseCalls")->IsActive());
  Begin(race);
  EXPECT_FALSE(Find("CloseCalls")->IsActive());
}

TEST_F(GameHud, StatisticsStayInTheirColumnAfterARotation) {
  const Ref<GameEngine> controller = SceneObject::Create("race")->Add<GameEngine>();
  DRace race;
  race.timeLimit = 60;
  Begin(race);
  controller->SetEngineState(ENGINESTATE::running);
  const bool wasUpright = engine::Screen::Height() > engine::Screen::Width();
  engine::Screen::SetSize(wasUpright ? 1920 : 1080, wasUpright ? 1080 : 1920);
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
