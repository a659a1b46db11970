// Small parts that several gauges share: number texts, prompts, segments of the header, warnings.
#include "tests/toolkit/framework/Interface.h"
#include "ui/hud/HUDHeader.h"
#include "ui/hud/HUDPrompt.h"
#include "ui/hud/HUDStrings.h"
#include "ui/hud/HUDWarningSignaler.h"

using namespace engine;
using namespace world;
using namespace UI;

namespace {

struct HUDParts : testing::Test {
  template <class T> Ref<T> MakeFrom(const std::string& templateText) {
    Templates::SetText("test/part", templateText);
    Ref<SceneObject> screen = SceneObject::Create("Screen");
    screen->Add<Canvas>();
    return Templates::Make("test/part", screen)->Get<T>(Scope::Descendants, Inactive::Include);
  }
  Ref<HUDPrompt> MakePrompt() {
    return MakeFrom<HUDPrompt>(R"({
      "HUDPrompt": {},
      "Animator": { "controller": "hudPrompt", "unscaled": true },
      "children": { "RootContainer": {
        "CanvasGroup": {},
        "children": { "ContentContainer": { "children": { "WrongWay": {}, "TimeUp": {} } } }
      } }
    })");
  }
};

}  // namespace

TEST_F(HUDParts, NumberTextsAreCreatedOnce) {
  int made = 0;
  const HUDStrings strings(3, [&](int i) {
    ++made;
    return "#" + std::to_string(i);
  });
  EXPECT_EQ(strings[2], "#2");
  EXPECT_EQ(made, 3);
}

TEST_F(HUDParts, ANumberWithoutATextIsReported) {
  const HUDStrings strings(3, [](int i) { return "#" + std::to_string(i); });
  CapturedLog log;
  EXPECT_EQ(strings[-1] + strings[3], "#-1#3");
  EXPECT_TRUE(log.Has("Index:[-1"));
  EXPECT_TRUE(log.Has("Index:[3"));
  EXPECT_THROW(HUDStrings(0, [](int) { return ""; }), std::out_of_range);
}

TEST_F(HUDParts, APromptShowsOneContentAtATime) {
  const Ref<HUDPrompt> prompt = MakePrompt();
  const Ref<SceneObject> root = prompt->object->Child("RootContainer");
  const Ref<Animator> animator = prompt->object->Get<Animator>();
  EXPECT_FALSE(root->IsSwitchedOn());
  prompt->SetContent("WrongWay")->Show();
  Play(.5);
  EXPECT_TRUE(root->FindDescendant("WrongWay")->IsActive());
  EXPECT_FALSE(root->FindDescendant("TimeUp")->IsActive());

  const float animationProgress = animator->NormalizedTime();
  prompt->Show();
  Frames();
  EXPECT_GE(animator->NormalizedTime(), animationProgress) << "the same content is animated again";
  prompt->SetContent("TimeUp")->Show();
  Frames();
  EXPECT_LT(animator->NormalizedTime(), animationProgress) << "new content isn't animated";
  EXPECT_FALSE(root->FindDescendant("WrongWay")->IsActive());
}

TEST_F(HUDParts, ShowingAPromptCancelsADelayedHide) {
  const Ref<HUDPrompt> prompt = MakePrompt();
  const Ref<SceneObject> root = prompt->object->Child("RootContainer");
  prompt->SetContent("TimeUp")->Show();
  prompt->HideDelayed(2);
  Play(1);
  prompt->Show();
  Play(2);
  EXPECT_TRUE(root->IsActive());
}

TEST_F(HUDParts, HidingAPromptCancelsADelayedShow) {
  const Ref<HUDPrompt> prompt = MakePrompt();
  const Ref<SceneObject> root = prompt->object->Child("RootContainer");
  prompt->SetContent("TimeUp")->Show(1);
  Play(.5);
  prompt->Hide(Transition::Animated);
  Play(2);
  EXPECT_FALSE(root->IsActive());
}

TEST_F(HUDParts, APromptCanBeShownWithADelay) {
  const Ref<HUDPrompt> prompt = MakePrompt();
  const Ref<SceneObject> root = prompt->object->Child("RootContainer");
  prompt->SetContent("TimeUp");
  for (const bool isReactivated : {false, true}) {
    if (isReactivated) {  // as the HUD is between two races
      prompt->object->SetActive(false);
      prompt->object->SetActive(true);
    }
    prompt->Show(1);
    EXPECT_FALSE(root->IsActive());
    Play(1.5);
    EXPECT_TRUE(root->IsActive());
    prompt->Hide(Transition::Animated);
    Play(.5);
  }
}

TEST_F(HUDParts, APromptCanBeHiddenAtOnce) {
  const Ref<HUDPrompt> prompt = MakePrompt();
  const Ref<SceneObject> root = prompt->object->Child("RootContainer");
  prompt->SetContent("TimeUp")->Show();
  prompt->Hide(Transition::Instant);
  EXPECT_FALSE(root->IsActive());
}

// A header segment with a coloured overlay, which fades to an opacity of .2 and back, in .5 s each.
struct HeaderSegments : HUDParts {
  const Ref<HUDHeaderSegment> segment = MakeFrom<HUDHeaderSegment>(R"({
    "HUDHeaderSegment": { "m_OverlayPulseMinAlpha": 0.2 },
    "children": { "Overlay": { "Image": {} }, "ContentContainer": {} }
  })");
  const Ref<Image> overlay = segment->object->Get<Image>(Scope::Descendants, Inactive::Include);
  static constexpr Color yellow{1, 1, 0, 1};
};

TEST_F(HeaderSegments, PulseWhileTheirSignalerWarns) {
  EXPECT_FALSE(overlay->object->IsActive());
  const Ref<HUDWarningSignaler> signaler = segment->object->Get<HUDWarningSignaler>();
  signaler->StartSignalling();
  Play(.52);
  EXPECT_NEAR(overlay->Alpha(), .2f, .02f);
  Play(.5);
  EXPECT_NEAR(overlay->Alpha(), 1, .03f);
  signaler->StopSignalling();
  Play(.3);
  EXPECT_FALSE(overlay->object->IsActive());
}

TEST_F(HeaderSegments, CanPulseForSomeTime) {
  segment->OverlayPulseForDuration(yellow, 1.2f);  // long enough for two fades: down and up
  Play(.52);
  EXPECT_NEAR(overlay->Alpha(), .2f, .02f);
  Play(2);
  EXPECT_EQ(overlay->Alpha(), 1) << "the overlay doesn't return to full opacity, or still pulses";
}

TEST_F(HeaderSegments, FadeOutAfterAShortPulse) {
  segment->OverlayPulse(yellow, /*pulseCount=*/2);
  Play(2);
  EXPECT_EQ(overlay->Alpha(), 0);
}

TEST_F(HUDParts, TheBorderStopsPulsingWhenAnyWarningEnds) {
  Ref<HUDWarningBorderOverlay> border = MakeFrom<HUDWarningBorderOverlay>(R"({
    "HUDWarningBorderOverlay": { "m_WarningSignalers": ["A", "B"] },
    "Animator": { "controller": "hudBorder" },
    "children": { "Border": { "Image": {} }, "A": { "HUDWarningSignaler": {} }, "B": { "HUDWarningSignaler": {} } }
  })");
  Ref<Image> edge = border->object->Get<Image>(Scope::Descendants);
  const auto signalers = border->object->All<HUDWarningSignaler>(Scope::Descendants);
  const auto brightestInNextSecond = [&] {
    float maxAlpha = 0;
    for (double time = 0; time < 1; time += frameTime) {
      Frames();
      maxAlpha = std::max(maxAlpha, edge->Alpha());
    }
    return maxAlpha;
  };
  EXPECT_EQ(brightestInNextSecond(), 0);
  signalers[0]->StartSignalling();
  signalers[1]->StartSignalling();
  EXPECT_GT(brightestInNextSecond(), .9f);
  signalers[1]->StopSignalling();  // ends the pulse, although the other signaller still warns
  Play(.5);
  EXPECT_EQ(brightestInNextSecond(), 0);
  border->PulseOnce();
  EXPECT_GT(brightestInNextSecond(), .9f);
  EXPECT_EQ(brightestInNextSecond(), 0);
}
