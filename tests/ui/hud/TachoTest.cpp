// The rev counter of the launch, and its lesson.
#include "game/race/session/intros/TachoGameRaceIntro.h"
#include "tests/race/TachoDial.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/hud/InRace.h"
#include "ui/hud/UIThumbprint.h"
#include "ui/hud/gauges/UITacho.h"
#include "ui/hud/gauges/UITachoTutorial.h"

using namespace engine;
using namespace world;
using namespace UI;

static constexpr TachoZones smallZones{.greenStart = .2f, .greenSize = .2f, .redLeft = .3f, .redRight = .1f};

// The rev counter on its own, without the rest of the HUD.
struct RevCounters : InRace {
  const Ref<UITacho> tacho = Create<UITacho>("Tacho");
  // Returns the share of the dial that this zone fills. The dial is half a circle.
  float FilledShare(const char* zone) const { return tacho->object->FindDescendant(zone)->Get<Image>()->FillAmount() * 2; }
  bool IsPartShown(const char* part) const { return tacho->object->FindDescendant(part)->IsActive(); }
};

TEST_F(RevCounters, LimitTheirZonesToTheDial) {
  tacho->OnTachoGameStart(MakeShared<TachoDial>(TachoZones{.greenStart = .6f, .greenSize = .5f, .redLeft = .1f, .redRight = .2f}));
  EXPECT_TRUE(tacho->object->IsActive());
  EXPECT_NEAR(FilledShare("PrimaryZoneGraphic"), .4f, .001f) << "the green zone doesn't end with the dial";
  EXPECT_NEAR(FilledShare("SecondaryZoneRightGraphic"), 0, .001f);
  tacho->Bind(MakeShared<TachoDial>(smallZones));
  EXPECT_NEAR(FilledShare("SecondaryZoneLeftGraphic"), .2f, .001f) << "the left red zone doesn't begin with the dial";
}

TEST_F(RevCounters, LightUpWhileTheNeedleIsInTheGreenZone) {
  tacho->OnTachoGameStart(MakeShared<TachoDial>(smallZones));
  for (const auto& [value, isLit] : {std::pair(.2f, false), {.3f, true}, {.5f, false}}) {
    tacho->SetValue(value);
    Run(.5f);
    EXPECT_EQ(tacho->object->FindDescendant("PrimaryHighlight")->Get<Image>()->Alpha() > .5f, isLit) << value;
  }
}

TEST_F(RevCounters, AnnounceAGoodLaunch) {
  tacho->OnTachoGameStart(MakeShared<TachoDial>(smallZones));
  SendHudEvent(HUD_EVENT_TYPE::raceTachoResult, float(TachoResult::None));
  EXPECT_FALSE(IsPartShown("ResultAnimation"));
  SendHudEvent(HUD_EVENT_TYPE::raceStartCountdownEnd);
  SendHudEvent(HUD_EVENT_TYPE::raceTachoResult, float(TachoResult::Perfect));
  EXPECT_TRUE(IsPartShown("ResultAnimation"));
  EXPECT_FALSE(IsPartShown("DialContainer"));
}

// The rev counter within the game's interface.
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
    EXPECT_TRUE(tacho->object->FindDescendant("ThumbControl")->Get<UIThumbprint>()->ThumbImage())
        << "the thumb isn't back in its place";
    tacho->OnTachoInput(0);
  }
  EXPECT_FALSE(logged.Has("after its destruction")) << "a callback ran although its owner was destroyed";
}

// The lesson before the player's first launch. The race waits for it.
struct TachoLessons : Tachos {
  const Ref<UITachoTutorial> lesson = tacho->object->Get<UITachoTutorial>();
  bool& isRaceWaiting = KovraEngine::TachoGameRaceIntro::TutorialRunning;  // the intro waits until the lesson sets it to false

  TachoLessons() {
    tacho->Bind(MakeShared<TachoDial>(TachoZones{.greenStart = .55f, .greenSize = .2f, .redLeft = .1f, .redRight = .1f}));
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
  EXPECT_EQ(BrightNumbers(), "56");  // the green zone reaches from .55 to .75 of the dial, whose numbers are 0 to 8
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
  Play(1);  // the needle is still on its way
  EXPECT_TRUE(isRaceWaiting);
  Play(2);
  lesson->OnInstructionButtonPressed();
  Play(1);
  EXPECT_FALSE(isRaceWaiting);
}
