// The labels that count drifts, jumps and near misses during a race.
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "tests/ui/hud/GameHud.h"
#include "ui/hud/HUDStatistic.h"

using namespace engine;
using namespace world;
using namespace UI;

// ---- single labels

struct StatisticLabels : GameHud {
  const std::vector<Ref<HUDStatistic>> labels = screen->object->All<HUDStatistic>(Scope::Descendants, Inactive::Include);

  struct Extent {  // on the screen, in pixels
    float top;
    float bottom;
  };
  static Extent DigitsOf(const HUDStatistic& label) {
    const TextLabel& value = *label.object->FindDescendant("Value")->Get<TextLabel>();
    const float halfHeight = .37f * value.FontSize();  // units; digits are .74 times as high as the font size
    const auto screenY = [&](float fromMiddle) {
      return value.rect.ToScreen()(value.rect.Rect().Center() + Vector2(0, fromMiddle)).y;
    };
    return {.top = screenY(halfHeight), .bottom = screenY(-halfHeight)};
  }
};

TEST_F(StatisticLabels, KeepTheirRowsWhileOthersComeAndGo) {
  HUDStatistic& label = *labels[0];
  const float rowY = label.rect.Position().y;
  constexpr float distance = 50;                // units
  constexpr float delay = .15f;                 // s
  label.MoveRelativeVertical(distance, delay);  // a label above disappears
  Play(delay + .02);                            // the movement has just begun
  label.MoveRelativeVertical(-distance);        // another label appears above
  Play(1);
  EXPECT_NEAR(label.rect.Position().y, rowY, .1f);
}

TEST_F(StatisticLabels, DoNotOverlapWhileOneAppears) {
  HUDStatistic& below = *labels[0];
  HUDStatistic& added = *labels[1];
  for (HUDStatistic* label : {&below, &added}) label->object->SetActive(true);
  constexpr float overlap = 5;                           // units, as in HUDStatisticsManager
  below.MoveRelativeVertical(overlap - below.Height());  // makes room for the new label, like HUDStatisticsManager
  added.AnimateIn(nullptr);
  for (int frame = 0; frame < 20; ++frame) {
    Frames();
    const Extent addedDigits = DigitsOf(added);
    const bool isAddedVisible = addedDigits.top > addedDigits.bottom;  // the label grows from a height of 0
    if (isAddedVisible) {
      EXPECT_LT(DigitsOf(below).top, addedDigits.bottom) << "in frame " << frame;
    }
  }
}

TEST_F(StatisticLabels, AreInThePlayersLanguage) {
  DCopy::SetLanguage(DCopy::eLanguage::de);
  HUDStatistic& label = *labels[0];
  label.Init(Data_Gameplay::StatsTracking().AirTime());
  label.SetValue(1.25f);
  EXPECT_EQ(TextOf(label.object, "Value"), "1,25s");
}

// ---- the whole column in a running race

struct RaceStatistics : GameHud {
  DRace rules;

  RaceStatistics() {
    rules.timeLimit = 60;  // without a goal, the race would be won at once
    const Ref<GameEngine> race = CreateRace();
    Begin(rules);
    race->SetEngineState(ENGINESTATE::running);
  }
  static void Report(Row<DStatsTracking> statistic, float total) { SendHudEvent(HUD_EVENT_TYPE::statsUpdate, total, statistic); }
  static void ReportNearMiss() { Report(Data_Gameplay::StatsTracking().CloseCalls(), 1); }
  // Reports a drift in each frame, as the race does. eachFrame: called with the time since the drift began, in s
  static void Drift(float duration, const std::function<void(float time)>& eachFrame) {
    for (float time = 0; time < duration; time += float(frameTime)) {
      Report(Data_Gameplay::StatsTracking().DriftTime(), time);
      eachFrame(time);
      Frames();
    }
  }
};

TEST_F(RaceStatistics, AreRemovedWhenTheRaceIsRestarted) {
  ReportNearMiss();
  Frames();
  EXPECT_TRUE(IsShown("CloseCalls"));
  Begin(rules);
  EXPECT_FALSE(IsShown("CloseCalls"));
  ReportNearMiss();
  Frames();
  EXPECT_TRUE(IsShown("CloseCalls")) << "the first near miss of the new race isn't shown";
}

TEST_F(RaceStatistics, StayInTheirColumnAfterARotation) {
  ResizeScreen(landscapeScreen);
  Frames(2);
  ReportNearMiss();
  Frames(2);
  ASSERT_TRUE(IsShown("CloseCalls"));
  const auto centerOf = [&](const char* part) {  // pixels
    const RectTransform& rect = RectOf(*Find(part));
    return rect.ToScreen()(rect.Rect().Center());
  };
  EXPECT_LT(Distance(centerOf("CloseCalls"), centerOf("Statistics")), 1);
}

// The label appears with the minimum value, and then counts the seconds.
TEST_F(RaceStatistics, ShowADriftAfterAMinimumTimeAndAsLongAsItLasts) {
  constexpr float duration = 3;  // s
  const float minimum = Data_Gameplay::StatsTracking().DriftTime()->minDisplayValue;
  std::optional<float> shownSince;  // s since the drift began
  Drift(duration, [&](float time) {
    if (!shownSince && IsShown("DriftTime")) shownSince = time;
  });
  ASSERT_TRUE(shownSince);
  EXPECT_NEAR(*shownSince, minimum, .1f);
  EXPECT_NEAR(std::stof(TextOf(Find("DriftTime"), "Value")), minimum + duration - *shownSince, .1f);
  Play(1.5);
  EXPECT_FALSE(IsShown("DriftTime")) << "the label stays after the drift";
}

TEST_F(RaceStatistics, ShowANearMissDuringADriftInARowOfItsOwn) {
  Drift(/*duration=*/1.5f, [](float time) {
    if (time > 1) ReportNearMiss();
  });
  ASSERT_TRUE(IsShown("CloseCalls"));
  const auto height = [&](const char* label) { return Find(label)->Transform()->Position().y; };  // pixels
  constexpr float minDistance = 20;                                                               // pixels
  EXPECT_GT(std::abs(height("CloseCalls") - height("DriftTime")), minDistance);
}
