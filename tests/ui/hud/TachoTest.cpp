#include "game/race/session/intros/TachoGameRaceIntro.h"
#include "tests/race/TachoDial.h"
#include "tests/toolkit/framework/Interface.h"
#include "ui/hud/UIThumbprint.h"
#include "ui/hud/gauges/UITacho.h"
#include "ui/hud/gauges/UITachoTutorial.h"

using namespace engine;
using namespace world;
using namespace UI;

struct Tachos : Interface {
  const Ref<UITacho> tacho = Templates::Make("hud/Tacho", screens->Canvas()->object)->Get<UITacho>();
};

TEST_F(Tachos, TheFingerHidesWithTheFirstPress) {
  for (float wait : {.05f, 1.f}) {  // s; the popup is still opening, or open
    tacho->ShowThumbTutorial();
    Play(wait);
    EXPECT_TRUE(UIPopupManager::IsAnyPopupOpen());
    tacho->OnTachoInput(1);
    Play(.5);
    tacho->ShowThumbTutorial();  // ignored while the player presses
    EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
    EXPECT_TRUE(tacho->object->FindDescendant("ThumbControl")->Get<UIThumbprint>()->ThumbImage()) << "back in its place";
    tacho->OnTachoInput(0);
  }
  EXPECT_FALSE(logged.Has("after its destruction"));
}

// The lesson before the player's first launch. The race waits for it.
struct TachoLessons : Tachos {
  const Ref<UITachoTutorial> lesson = tacho->object->Get<UITachoTutorial>();
  bool& isRaceWaiting = KovraEngine::TachoGameRaceIntro::TutorialRunning;

  TachoLessons() {
    tacho->Bind(MakeShared<TachoDial>(.55f, .2f, .1f, .1f));
    isRaceWaiting = true;
    lesson->StartTutorial();
  }
  std::string BrightNumbers() const {
    std::string numbers;
    for (const Ref<RectTransform>& number : tacho->NumberRectTransforms())
      if (const auto text = number->object->Get<TextLabel>(); text->Alpha() == 1) numbers += text->Text();
    return numbers;
  }
};

TEST_F(TachoLessons, HighlightTheGreenZone) {
  Play(1);
  EXPECT_EQ(BrightNumbers(), "56");
  const Ref<SceneObject> background = tacho->object->FindDescendant("Darkness");
  EXPECT_TRUE(background->IsActive());
  EXPECT_GT(background->Get<Graphic>()->Alpha(), .5f);
  lesson->EndTutorial();
  EXPECT_FALSE(isRaceWaiting);
  Play(1);
  EXPECT_EQ(BrightNumbers(), "012345678");
}

TEST_F(TachoLessons, EndWithTheirDial) {
  tacho->object->SetActive(false);
  EXPECT_FALSE(isRaceWaiting);
}

TEST_F(TachoLessons, CloseOnlyAfterTheNeedleHasArrived) {
  Play(1);
  lesson->OnInstructionButtonPressed();
  Play(1);
  EXPECT_TRUE(isRaceWaiting);
  Play(2);
  lesson->OnInstructionButtonPressed();
  Play(1);
  EXPECT_FALSE(isRaceWaiting);
}
