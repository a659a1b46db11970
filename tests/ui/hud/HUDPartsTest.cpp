// Small parts that several gauges share: texts of numbers, prompts, segments of the header, the border that warns.
#include "engine/interface/Canvas.h"
#include "engine/interface/Template.h"
#include "tests/ui/hud/MaxAlpha.h"
#include "ui/hud/HUDHeader.h"
#include "ui/hud/HUDPrompt.h"
#include "ui/hud/HUDStrings.h"
#include "ui/hud/HUDWarningSignaler.h"

using namespace engine;
using namespace world;
using namespace UI;

// Creates a part from the text of a template, on a screen of its own.
template <class T> static Ref<T> MakePart(const std::string& templateText) {
  // Each call overwrites the same template. That does no harm, because the part is made from it
  // before the function returns.
  Templates::SetText("test/part", templateText);
  const Ref<SceneObject> screen = SceneObject::Create("Screen");
  screen->Add<Canvas>();
  return Templates::Make("test/part", screen)->Get<T>();
}

// ---- texts of numbers

static std::string NumberSign(int number) { return "#" + std::to_string(number); }

TEST(HUDStrings, AreCreatedOnce) {
  int created = 0;
  const HUDStrings strings(/*count=*/3, [&](int number) {
    ++created;
    return NumberSign(number);
  });
  EXPECT_EQ(strings[2], "#2");
  // All three texts exist although only one was read, so they are created in advance and reading
  // doesn't create another.
  EXPECT_EQ(created, 3);
}

TEST(HUDStrings, ReportNumbersOutOfRange) {
  const HUDStrings strings(/*count=*/3, &NumberSign);
  CapturedLog log;
  EXPECT_EQ(strings[-1], "#-1");
  // With a count of 3, the valid numbers are 0 to 2, so 3 is the first one beyond the end. Such
  // numbers still get a proper text, but each is reported in the log.
  EXPECT_EQ(strings[3], "#3");
  EXPECT_TRUE(log.Has("Index:[-1"));
  EXPECT_TRUE(log.Has("Index:[3"));
}

TEST(HUDStrings, NeedAtLeastOneNumber) { EXPECT_THROW(HUDStrings(/*count=*/0, &NumberSign), std::out_of_range); }

// ---- prompts

// A prompt that can show two contents.
struct Prompts : testing::Test {
  // SetContent chooses among the children of ContentContainer by name. RootContainer holds them
  // all and tells whether the prompt as a whole is visible.
  const Ref<HUDPrompt> prompt = MakePart<HUDPrompt>(R"({
    "HUDPrompt": {},
    "Animator": { "controller": "hudPrompt", "unscaled": true },
    "children": { "RootContainer": {
      "CanvasGroup": {},
      "children": { "ContentContainer": { "children": { "WrongWay": {}, "TimeUp": {} } } }
    } }
  })");

  bool IsShown(const char* part = "RootContainer") const { return prompt->object->FindDescendant(part)->IsActive(); }
};

TEST_F(Prompts, ShowOneContentAtATime) {
  EXPECT_FALSE(IsShown());
  prompt->SetContent("WrongWay")->Show();
  Play(.5);
  EXPECT_TRUE(IsShown("WrongWay"));
  EXPECT_FALSE(IsShown("TimeUp"));
  prompt->SetContent("TimeUp")->Show();
  Frames();
  EXPECT_FALSE(IsShown("WrongWay"));
  EXPECT_TRUE(IsShown("TimeUp"));
}

TEST_F(Prompts, AreOnlyAnimatedForNewContent) {
  const Ref<Animator> animator = prompt->object->Get<Animator>();
  prompt->SetContent("WrongWay")->Show();
  Play(.5);
  // Remembers how far the animation has come. If it simply goes on, the progress can't fall below
  // this value; a restart would set it back to the beginning.
  const float animationProgress = animator->NormalizedTime();
  prompt->Show();
  Frames();
  EXPECT_GE(animator->NormalizedTime(), animationProgress) << "the same content is animated again";
  prompt->SetContent("TimeUp")->Show();
  Frames();
  EXPECT_LT(animator->NormalizedTime(), animationProgress) << "new content isn't animated";
}

TEST_F(Prompts, CanAppearWithADelay) {
  prompt->SetContent("TimeUp")->Show(/*delay=*/1);
  EXPECT_FALSE(IsShown());
  Play(1.5);
  EXPECT_TRUE(IsShown());
}

// The HUD is inactive between two races.
TEST_F(Prompts, CanAppearAgainAfterTheHudWasInactive) {
  prompt->SetContent("TimeUp")->Show();
  Play(.5);
  prompt->Hide(Transition::Animated);
  Play(.5);
  // Stands for the time between two races. Afterwards, Show is called without SetContent, and the
  // delay must still be respected: the prompt may not appear at once.
  prompt->object->SetActive(false);
  prompt->object->SetActive(true);
  prompt->Show(/*delay=*/1);
  EXPECT_FALSE(IsShown());
  Play(1.5);
  EXPECT_TRUE(IsShown());
}

TEST_F(Prompts, CanDisappearAtOnce) {
  prompt->SetContent("TimeUp")->Show();
  // No frame lies between Show and Hide, so the prompt has to vanish within the call.
  prompt->Hide(Transition::Instant);
  EXPECT_FALSE(IsShown());
}

TEST_F(Prompts, StayIfTheyAreShownAgainBeforeADelayedHide) {
  prompt->SetContent("TimeUp")->Show();
  prompt->HideDelayed(2);
  Play(1);
  // Comes one second before the hide is due and has to cancel it. The two seconds that follow go
  // well past that moment.
  prompt->Show();
  Play(2);
  EXPECT_TRUE(IsShown());
}

TEST_F(Prompts, StayHiddenIfTheyAreHiddenBeforeADelayedShow) {
  prompt->SetContent("TimeUp")->Show(/*delay=*/1);
  Play(.5);
  // The prompt would appear half a second later. Hiding it has to cancel the pending Show too,
  // although nothing is visible yet.
  prompt->Hide(Transition::Animated);
  Play(2);
  EXPECT_FALSE(IsShown());
}

// ---- segments of the header

// A segment with a coloured overlay, which fades to an opacity of .2 and back. Each fade takes half a second.
struct HeaderSegments : testing::Test {
  static constexpr Color yellow{1, 1, 0, 1};
  static constexpr double oneFade = .52;  // s, with a frame in which the fade begins
  const Ref<HUDHeaderSegment> segment = MakePart<HUDHeaderSegment>(R"({
    "HUDHeaderSegment": { "m_OverlayPulseMinAlpha": 0.2 },
    "children": { "Overlay": { "Image": {} }, "ContentContainer": {} }
  })");
  // The overlay is inactive until a pulse begins, so the search has to include inactive objects.
  const Ref<Image> overlay = segment->object->Get<Image>(Scope::Descendants, Inactive::Include);
};

TEST_F(HeaderSegments, PulseWhileTheirSignalerWarns) {
  // The template doesn't mention a signaler; the segment brings its own.
  const Ref<HUDWarningSignaler> signaler = segment->object->Get<HUDWarningSignaler>();
  EXPECT_FALSE(overlay->object->IsActive());
  signaler->StartSignalling();
  Play(oneFade);
  EXPECT_NEAR(overlay->Alpha(), .2f, .02f);
  // By now the overlay has faded out and back, which takes a second in all. The next fade may just
  // have begun, hence the tolerance.
  Play(.5);
  EXPECT_NEAR(overlay->Alpha(), 1, .03f);
  signaler->StopSignalling();
  Play(.3);
  EXPECT_FALSE(overlay->object->IsActive());
}

TEST_F(HeaderSegments, CanPulseForSomeTime) {
  // Two fades take 1 s and a third would end only at 1.5 s, so the pulse has to stop after the
  // second, at full opacity.
  segment->OverlayPulseForDuration(yellow, /*totalDuration=*/1.2f);  // long enough for two fades: out and in
  Play(oneFade);
  EXPECT_NEAR(overlay->Alpha(), .2f, .02f);
  Play(2);
  EXPECT_EQ(overlay->Alpha(), 1) << "the overlay doesn't return to full opacity, or still pulses";
}

TEST_F(HeaderSegments, FadeOutAfterAShortPulse) {
  segment->OverlayPulse(yellow, /*pulseCount=*/2);
  Play(2);
  // Unlike a pulse for a duration, which ends at full opacity, a counted pulse leaves the overlay
  // invisible.
  EXPECT_EQ(overlay->Alpha(), 0);
}

// ---- the border of the screen

// A border that pulses when one of two signalers warns.
struct WarningBorders : testing::Test {
  const Ref<HUDWarningBorderOverlay> border = MakePart<HUDWarningBorderOverlay>(R"({
    "HUDWarningBorderOverlay": { "m_WarningSignalers": ["A", "B"] },
    "Animator": { "controller": "hudBorder" },
    "children": { "Border": { "Image": {} }, "A": { "HUDWarningSignaler": {} }, "B": { "HUDWarningSignaler": {} } }
  })");

  Ref<HUDWarningSignaler> Signaler(const char* name) const { return border->object->Child(name)->Get<HUDWarningSignaler>(); }
  // A pulsing border is nearly invisible at times, so a single frame says little. The highest
  // opacity within a second shows whether it pulses at all.
  float MaxAlphaInNextSecond() const { return MaxAlphaWithin(1, border->object->Child("Border")); }
};

TEST_F(WarningBorders, StopPulsingWhenAnyWarningEnds) {
  EXPECT_EQ(MaxAlphaInNextSecond(), 0);
  Signaler("A")->StartSignalling();
  Signaler("B")->StartSignalling();
  EXPECT_GT(MaxAlphaInNextSecond(), .9f);
  // A goes on signalling. A single stop ends the pulse all the same, so the border doesn't wait
  // until both signalers are quiet.
  Signaler("B")->StopSignalling();
  // Gives the current pulse time to fade, which would otherwise count in the measurement below.
  Play(.5);
  EXPECT_EQ(MaxAlphaInNextSecond(), 0) << "the border still pulses for the other warning";
}

TEST_F(WarningBorders, CanPulseOnce) {
  EXPECT_EQ(MaxAlphaInNextSecond(), 0);
  border->PulseOnce();
  EXPECT_GT(MaxAlphaInNextSecond(), .9f);
  // The whole pulse has to fit into the second measured before, so that nothing of it is left in
  // this one.
  EXPECT_EQ(MaxAlphaInNextSecond(), 0);
}
