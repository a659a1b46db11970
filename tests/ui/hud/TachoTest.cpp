#include "game/race/session/intros/TachoGameRaceIntro.h"
#include "tests/race/TachoDial.h"
#include "tests/toolkit/framework/Interface.h"
#include "ui/hud/UIThumbprint.h"
#include "ui/hud/gauges/UITacho.h"
#include "ui/hud/gauges/UITachoTutorial.h"

using namespace engine;
using namespace world;
using namespace UI;

TEST_F(Interface, TheFingerAtTheRevCounterHidesWithTheFirstPress) {
  Ref<UITacho> tacho = Templates::Make("hud/Tacho", screens->Canvas()->object)->Get<UITacho>();
  for (float wait : {.05f, 1.f}) {
    tacho->ShowThumbTutorial();
    Play(wait);
    EXPECT_TRUE(UIPopupManager::IsAnyPopupOpen());
    tacho->OnTachoInput(1);
    Play(.5);
    tacho->ShowThumbTutorial();  // ignored while the player presses
    EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
    EXPECT_TRUE(tacho->object->FindDescendant("ThumbControl")->Get<UIThumbprint>()->ThumbImage());  // back in its place
    tacho->OnTachoInput(0);
  }
  EXPECT_FALSE(logged.Has("after its destruction"));
}

TEST_F(Interface, TheLessonHighlightsTheGreenZoneOfTheRevCounter) {
  Ref<UITacho> tacho = Templates::Make("hud/Tacho", screens->Canvas()->object)->Get<UITacho>();
  tacho->Bind(MakeShared<TachoDial>(.55f, .2f, .1f, .1f));
  const Ref<UITachoTutorial> lesson = tacho->object->Get<UITachoTutorial>();
  const auto bright = [&] {
    std::string numbers;
    for (const Ref<RectTransform>& number : tacho->NumberRectTransforms())
      if (const auto text = number->object->Get<TextLabel>(); text->Alpha() == 1) numbers += text->Text();
    return numbers;
  };
  lesson->StartTutorial();
  Play(1);
  EXPECT_EQ(bright(), "56");
  const Ref<SceneObject> darkness = tacho->object->FindDescendant("Darkness");
  EXPECT_TRUE(darkness->IsActive()) << "the background behind the dial is dark";
  EXPECT_GT(darkness->Get<Graphic>()->Alpha(), .5f) << "the background behind the dial is dark";
  KovraEngine::TachoGameRaceIntro::TutorialRunning = true;
  lesson->EndTutorial();
  EXPECT_FALSE(KovraEngine::TachoGameRaceIntro::TutorialRunning) << "the race goes on after the tutorial";
  Play(1);
  EXPECT_EQ(bright(), "012345678");
  lesson->StartTutorial();
  KovraEngine::TachoGameRaceIntro::TutorialRunning = true;
  tacho->object->SetActive(false);
  EXPECT_FALSE(KovraEngine::TachoGameRaceIntro::TutorialRunning) << "the race doesn't wait for an inactive dial";
}

TEST_F(Interface, TheRevCounterLessonClosesOnlyAfterTheNeedleHasArrived) {
  Ref<UITacho> tacho = Templates::Make("hud/Tacho", screens->Canvas()->object)->Get<UITacho>();
  tacho->Bind(MakeShared<TachoDial>(.55f, .2f, .1f, .1f));
  const Ref<UITachoTutorial> lesson = tacho->object->Get<UITachoTutorial>();
  bool& isRunning = KovraEngine::TachoGameRaceIntro::TutorialRunning;
  isRunning = true;
  lesson->StartTutorial();
  for (const bool isEarly : {true, false}) {
    Play(isEarly ? 1 : 2);
    lesson->OnInstructionButtonPressed();
    Play(1);
    EXPECT_EQ(isRunning, isEarly);
  }
}
