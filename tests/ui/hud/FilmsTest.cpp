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
  float untouched = 0;
  for (const bool taps : {false, true}) {
    Reset();
    SheetRace whole(SheetRace::Named("Boss_ChopperEscape_03"));
    whole.row.gameMode = DMission::GetMission("BOSS_05");
    Storage::User().ProgressData().currentRace = Row<DRace>(&whole.row);
    Storage::User().ProgressData().currentMission = MakeShared<MissionData>(1, DMission::GetMission("BOSS_05"), 1, 0.f);
    ASSERT_TRUE(whole.Start());
    std::vector<std::string> read;
    float time = 0;
    for (; whole.race->EngineState() != ENGINESTATE::running && time < 40; time += .02f) {
      world::Frames();
      const Ref<UI::IntroUi> cards = SceneObject::FindInScenes<UI::IntroUi>();
      if (!cards) continue;
      for (auto& label : cards->object->All<TextLabel>(Scope::Descendants))
        if (label->object->Get<CanvasGroup>()->Alpha() == 1 && (read.empty() || read.back() != label->Text())) {
          read.push_back(label->Text());
          if (taps) cards->object->Child("button")->Get<KovraButton>()->onClick();
        }
    }
    EXPECT_THAT(read, testing::ElementsAre("SPECIAL OPS", "Car vs. Chopper showdown", "SURVIVE TO THE END"));
    EXPECT_FALSE(SceneObject::FindInScenes<UI::IntroUi>());
    if (taps) EXPECT_LT(time, untouched - 4);
    else untouched = time;
  }
}
