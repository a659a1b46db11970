// Texts that are shown during the films of a race.
#include "engine/interface/Graphics.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "tests/race/SheetRace.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/hud/IntroUi.h"

using namespace engine;

// A tap shows the next card; a tap on the last one starts the race.
TEST(RaceFilms, TheFinalHuntIsIntroducedByCards) {
  float timeWithoutTaps = 0;
  for (const bool taps : {false, true}) {
    Reset();
    SheetRace sheetRace(SheetRace::Named("Boss_ChopperEscape_03"));
    sheetRace.row.gameMode = DMission::GetMission("BOSS_05");
    Storage::User().ProgressData().currentRace = Row<DRace>(&sheetRace.row);
    Storage::User().ProgressData().currentMission = MakeShared<MissionData>(1, DMission::GetMission("BOSS_05"), 1, 0.f);
    ASSERT_TRUE(sheetRace.Start());
    std::vector<std::string> shownCards;
    float time = 0;
    for (; sheetRace.race->EngineState() != ENGINESTATE::running && time < 40; time += .02f) {
      world::Frames();
      const Ref<UI::IntroUi> cards = SceneObject::FindInScenes<UI::IntroUi>();
      if (!cards) continue;
      for (auto& label : cards->object->All<TextLabel>(Scope::Descendants))
        if (label->object->Get<CanvasGroup>()->Alpha() == 1 && (shownCards.empty() || shownCards.back() != label->Text())) {
          shownCards.push_back(label->Text());
          if (taps) cards->object->Child("button")->Get<KovraButton>()->onClick();
        }
    }
    EXPECT_THAT(shownCards, testing::ElementsAre("SPECIAL OPS", "Car vs. Chopper showdown", "SURVIVE TO THE END"));
    EXPECT_FALSE(SceneObject::FindInScenes<UI::IntroUi>());
    if (taps) EXPECT_LT(time, timeWithoutTaps - 4);
    else timeWithoutTaps = time;
  }
}
