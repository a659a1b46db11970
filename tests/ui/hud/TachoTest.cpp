// The rev counter of the launch, and its lesson.
#include "game/race/session/intros/TachoGameRaceIntro.h"
#include "tests/race/TachoDial.h"
#include "tests/ui/hud/RaceGauges.h"
#include "ui/hud/UIThumbprint.h"
#include "ui/hud/gauges/UITacho.h"
#include "ui/hud/gauges/UITachoTutorial.h"

using namespace engine;
using namespace world;
using namespace UI;

// ---- the dial on its own

struct RevCounters : RaceGauges {
  // The green zone reaches from .2 to .4 and the right red zone from there to .5, but the left red
  // zone is wider than the space before the green one.
  static constexpr TachoZones smallZones{.greenStart = .2f, .greenSize = .2f, .redLeft = .3f, .redRight = .1f};
  const Ref<UITacho> tacho = Create<UITacho>("Tacho");

  // Each call starts the game with a new dial, so a test can show several sets of zones in turn.
  void Show(const TachoZones& zones) { tacho->OnTachoGameStart(MakeShared<TachoDial>(zones)); }
  // Returns the share of the dial that this zone fills. The dial is half a circle.
  float FilledShare(const char* zone) const { return Part(tacho, zone)->Get<Image>()->FillAmount() * 2; }
  bool IsPartShown(const char* part) const { return Part(tacho, part)->IsActive(); }
};

TEST_F(RevCounters, LimitTheirZonesToTheDial) {
  // The green zone would end at .6 + .5 = 1.1, so only .4 of it fits. The right red zone would
  // begin beyond the end, so nothing of it is left.
  Show({.greenStart = .6f, .greenSize = .5f, .redLeft = .1f, .redRight = .2f});
  EXPECT_NEAR(FilledShare("PrimaryZoneGraphic"), .4f, .001f) << "the green zone doesn't end with the dial";
  EXPECT_NEAR(FilledShare("SecondaryZoneRightGraphic"), 0, .001f);
  Show(smallZones);
  // The left red zone would begin at .2 - .3 = -.1, so only the .2 from 0 to the green zone
  // remains.
  EXPECT_NEAR(FilledShare("SecondaryZoneLeftGraphic"), .2f, .001f) << "the left red zone doesn't begin with the dial";
}

TEST_F(RevCounters, LightUpWhileTheNeedleIsInTheGreenZone) {
  Show(smallZones);
  // The value .2 is exactly the lower edge of the green zone and is expected to be unlit. The last
  // value comes after a lit one, so it also checks that the light goes out again.
  for (const auto& [value, isLit] : {std::pair(.2f, false), {.3f, true}, {.5f, false}}) {
    tacho->SetValue(value);
    Run(.5f);
    EXPECT_EQ(Part(tacho, "PrimaryHighlight")->Get<Image>()->Alpha() > .5f, isLit) << value;
  }
}

TEST_F(RevCounters, AnnounceOnlyGoodLaunches) {
  Show(smallZones);
  // The poor result comes first, while the animation is still hidden; after the perfect one the
  // part would already be active.
  SendHudEvent(HUD_EVENT_TYPE::raceTachoResult, float(TachoResult::None));
  EXPECT_FALSE(IsPartShown("ResultAnimation"));
  SendHudEvent(HUD_EVENT_TYPE::raceTachoResult, float(TachoResult::Perfect));
  EXPECT_TRUE(IsPartShown("ResultAnimation"));
}

TEST_F(RevCounters, HideTheirDialAtTheStart) {
  Show(smallZones);
  EXPECT_TRUE(IsPartShown("DialContainer"));
  SendHudEvent(HUD_EVENT_TYPE::raceStartCountdownEnd);
  EXPECT_FALSE(IsPartShown("DialContainer"));
}

// ---- the dial within the game's interface, where popups can open

struct Tachos : Interface {
  const Ref<UITacho> tacho = Templates::Make("hud/Tacho", screens->Canvas()->object)->Get<UITacho>();
};

TEST_F(Tachos, TheFingerDisappearsWithTheFirstPress) {
  for (const double timeUntilPress : {.05, 1.}) {  // s; the popup of the finger is still opening, or open
    tacho->ShowThumbTutorial();
    Play(timeUntilPress);
    EXPECT_TRUE(UIPopupManager::IsAnyPopupOpen());
    tacho->OnTachoInput(1);
    Play(.5);
    EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
    EXPECT_TRUE(tacho->object->FindDescendant("ThumbControl")->Get<UIThumbprint>()->ThumbImage())
        << "the popup hasn't returned the picture of the thumb";
    // Releases the press for the next round. While the input is held, ShowThumbTutorial opens no
    // popup, and the second round would fail at its first check.
    tacho->OnTachoInput(0);
  }
  EXPECT_FALSE(logged.Has("after its destruction")) << "a callback ran although its owner was destroyed";
}

TEST_F(Tachos, NoFingerAppearsWhileThePlayerPresses) {
  // The press has to come before the request for the finger, since it is the held input that
  // suppresses the popup.
  tacho->OnTachoInput(1);
  tacho->ShowThumbTutorial();
  Play(.1);
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
}

// ---- the lesson before the player's first launch

struct TachoLessons : Tachos {
  const Ref<UITachoTutorial> lesson = tacho->object->Get<UITachoTutorial>();
  // This refers to a static flag, which outlives a single test. The constructor therefore sets it
  // to true before the lesson starts, so that a false value later can only come from the lesson of
  // this test.
  bool& isRaceWaiting = KovraEngine::TachoGameRaceIntro::TutorialRunning;  // the intro waits until the lesson sets it to false

  TachoLessons() {
    // The zones are bound before the lesson starts, because the numbers it highlights depend on
    // the green zone.
    tacho->Bind(MakeShared<TachoDial>(TachoZones{.greenStart = .55f, .greenSize = .2f, .redLeft = .1f, .redRight = .1f}));
    isRaceWaiting = true;
    lesson->StartTutorial();
  }
  // Joins the labels of all fully opaque numbers in the order of the dial. A number that is still
  // fading doesn't count, so tests let the animation finish first.
  std::string BrightNumbers() const {
    std::string numbers;
    for (const Ref<RectTransform>& number : tacho->NumberRectTransforms()) {
      const Ref<TextLabel> label = number->object->Get<TextLabel>();
      if (label->Alpha() == 1) numbers += label->Text();
    }
    return numbers;
  }
};

TEST_F(TachoLessons, HighlightTheNumbersOfTheGreenZone) {
  Play(1);
  // On a scale of 8, the zone runs from .55 * 8 = 4.4 to .75 * 8 = 6, so 5 is inside and 6, on the
  // edge, counts too.
  EXPECT_EQ(BrightNumbers(), "56");  // the dial has the numbers 0 to 8; the green zone reaches from .55 to .75 of the dial
  lesson->EndTutorial();
  EXPECT_FALSE(isRaceWaiting);
  Play(1);
  EXPECT_EQ(BrightNumbers(), "012345678");
}

TEST_F(TachoLessons, DarkenTheBackground) {
  Play(1);
  const Ref<SceneObject> background = tacho->object->FindDescendant("Darkness");
  EXPECT_TRUE(background->IsActive());
  EXPECT_GT(background->Get<Graphic>()->Alpha(), .5f);
}

TEST_F(TachoLessons, EndWithTheirDial) {
  // The lesson isn't ended explicitly here. Without this release, the intro would go on waiting
  // for a lesson that has disappeared.
  tacho->object->SetActive(false);
  EXPECT_FALSE(isRaceWaiting);
}

// The needle arrives after two seconds.
TEST_F(TachoLessons, CanBeClosedOnceTheNeedleHasArrived) {
  // The first press comes after 1 s, too early, and the second after 4 s. The second that follows
  // each press gives the lesson time to close before the flag is checked.
  Play(1);
  lesson->OnInstructionButtonPressed();
  Play(1);
  EXPECT_TRUE(isRaceWaiting) << "the lesson closes before the needle has arrived";
  Play(2);
  lesson->OnInstructionButtonPressed();
  Play(1);
  EXPECT_FALSE(isRaceWaiting);
}
