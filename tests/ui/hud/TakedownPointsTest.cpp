// The points of a takedown, which count up on a panel and then fly to the score.
#include "game/data/sheets/gameplay/Takedowns.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/takedowns/TakedownEvent.h"
#include "tests/ui/hud/Gauges.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "ui/hud/gauges/HUDTakedownInfo.h"
#include "ui/hud/gauges/HUDTakedownScore.h"

using namespace engine;
using namespace world;
using namespace UI;

struct TakedownPoints : Gauges {
  const Ref<HUDTakedownScore> score = Create<HUDTakedownScore>("TakedownScore");
  const Ref<HUDTakedownInfo> panel = Create<HUDTakedownInfo>("TakedownInfo");
  bool haveLanded = false;
  double time = 0;  // s since the takedown

  TakedownPoints() { score->Initialize(); }

  // Shows a takedown of all styles.
  void Show(int points) {
    TakedownEvent takedown;
    takedown.BasePoints = points;
    for (const Row<DTakedown> style : Data_Gameplay::Takedowns().ToArray()) takedown.TakedownStyles.push_back({.Type = style});
    const Callback<> onLanding(score.Get(), [&] {
      haveLanded = true;
      score->TriggerScoreUpdate();
    });
    panel->Play(takedown, score->ScoreRectTransform(), onLanding);
  }
  void PlayUntil(double end) {
    Play(end - time);
    time = end;
  }
};

TEST_F(TakedownPoints, ComeWithTheStylesExceptTheOrdinaryOne) {
  Show(1250);
  EXPECT_THAT(Text(panel, "TypesText"), testing::HasSubstr(Data_Gameplay::Takedowns().rear()->Name()));
  EXPECT_THAT(Text(panel, "TypesText"), testing::Not(testing::HasSubstr(Data_Gameplay::Takedowns().standard()->Name())));
}

// Many points count up for .7 s, stay for .3 s, and fly for .35 s. So they land after 1.35 s.
TEST_F(TakedownPoints, CountUpAndFlyToTheScore) {
  LevelGoalCheck::EndlessTakedownScore = 1250;
  Show(1250);
  PlayUntil(.72);
  EXPECT_EQ(Text(panel, "PointsText"), "+1,250");
  PlayUntil(1.28);
  EXPECT_FALSE(haveLanded);
  PlayUntil(1.42);
  EXPECT_TRUE(haveLanded);
  EXPECT_NE(Text(score, "ScoreText"), "1,250") << "the score doesn't count up";
  PlayUntil(2.6);
  EXPECT_EQ(Text(score, "ScoreText"), "1,250");
}

// A few points are counted before the panel has appeared, which takes .35 s. Then they stay and fly like many points, and land
// after 1 s.
TEST_F(TakedownPoints, FlySoonerIfThereAreFew) {
  Show(10);
  PlayUntil(.94);
  EXPECT_FALSE(haveLanded);
  PlayUntil(1.08);
  EXPECT_TRUE(haveLanded);
}

TEST_F(TakedownPoints, DoNotFlyIfThereAreNone) {
  Show(0);
  PlayUntil(2);
  EXPECT_FALSE(haveLanded);
}

// The panel for the points of a streak belongs to the fury meter.
TEST_F(Gauges, StreakPointsStayBesideTheFuryMeterInBothOrientations) {
  screen->Add<ResponsiveOrientationTrigger>();
  const Ref<SceneObject> furyMeter = Templates::Make("hud/FuryMode", screen);
  const Ref<HUDTakedownInfo> panel = furyMeter->Get<HUDTakedownInfo>(Scope::Descendants, Inactive::Include);
  TakedownEvent takedown;
  takedown.StreakCount = 3;
  for (const Vector2& screenSize : {portraitScreen, landscapeScreen}) {
    ResizeScreen(screenSize);
    Frames(2);
    const Vector2 position = panel->rect.AnchoredPosition();
    panel->Play(takedown);
    EXPECT_EQ(panel->rect.AnchoredPosition(), position) << "on a screen of " << screenSize.x << " pixels";
  }
}
