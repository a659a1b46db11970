// The driving lessons of the first races. HintsTest.cpp tests the hints that players with difficulties see later.
#include "engine/animation/Animator.h"
#include "game/boot/Main.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/modes/DTraining.h"
#include "tests/ui/hud/LessonHud.h"
#include "tests/ui/hud/MaxAlpha.h"

using namespace engine;
using namespace world;

// ---- steering

struct SteeringLessons : LessonHud {
  using Steering = UserSettingsData::Steering;

  SteeringLessons() {
    Make<Main>();  // HUDSteeringArrows runs its animation on Main
    UserSettingsData::SetSteeringIndicator(true);
  }
  // The controls are chosen before the race begins, and the popups are cached before the event
  // that opens one of them. The half second lets the lesson appear.
  void BeginLesson(Steering steering) {
    UserSettingsData::SetSteerControls(steering);
    Begin(*DTraining::Training()->races.at(0));
    SendHudEvent(HUD_EVENT_TYPE::cacheTutorialPopups);
    SendHudEvent(HUD_EVENT_TYPE::tutorial_steer);
    Play(.5);
  }
};

TEST_F(SteeringLessons, ShowHowToDrag) {
  BeginLesson(Steering::Drag);
  EXPECT_EQ(ConversationText(), Data_UI::TutorialPopup().Tutorial_Steer_Tobrel()->Body());
  EXPECT_FALSE(IsShown("TapSteeringControl"));
  // The highest alpha within 2 s counts, so the check doesn't depend on the moment at which it
  // looks at a moving part.
  EXPECT_GT(MaxAlphaWithin(2, Find("Thumbprint/ThumbImage")), .9f);
  const Ref<SceneObject> firstArrow = Find("SteeringArrowsContainer/Left")->Children()[0].get();
  EXPECT_GT(MaxAlphaWithin(2, firstArrow), .7f);
}

TEST_F(SteeringLessons, ShowWhereToTap) {
  BeginLesson(Steering::Tap);
  EXPECT_EQ(ConversationText(), Data_UI::TutorialPopup().Tutorial_Steer_Tap_Tobrel()->Body());
  EXPECT_TRUE(IsShown("TapSteeringControl"));
  EXPECT_FALSE(IsShown("Thumbprint"));
  EXPECT_FALSE(IsShown("SteeringArrowsContainer"));
}

TEST_F(SteeringLessons, FollowAChangeOfTheControls) {
  BeginLesson(Steering::Tap);
  // Only the setting changes here. No event is sent and no race begins, so the open lesson has to
  // notice the change by itself.
  UserSettingsData::SetSteerControls(Steering::Drag);  // the player changes the controls in the pause menu
  Play(1);
  EXPECT_FALSE(IsShown("TapSteeringControl"));
  EXPECT_TRUE(IsShown("Thumbprint"));
  EXPECT_TRUE(IsShown("SteeringArrowsContainer"));
}

TEST_F(SteeringLessons, EndWithTheSteeringIndicator) {
  BeginLesson(Steering::Drag);
  // The constructor has switched the indicator on in the settings, so it is the lesson that hides
  // it here.
  EXPECT_FALSE(IsShown("SteeringIndicator"));
  popups->CurrentPopup()->ClosePopup();
  Play(1);
  EXPECT_FALSE(IsShown("Thumbprint"));
  EXPECT_FALSE(IsShown("SteeringArrowsContainer"));
  EXPECT_TRUE(IsShown("SteeringIndicator")) << "nothing replaces the thumbprint";
}

// ---- boosting

// The race waits until the player boosts, so the lesson has to name a control that works.
struct BoostLessons : LessonHud {
  // Input has to come before this call, as the text and the picture follow the last device used. A
  // test calls UseTouch or UseKeyboard first.
  void BeginLesson() {
    Begin(*DTraining::Training()->races.at(0));
    SendHudEvent(HUD_EVENT_TYPE::cacheTutorialPopups);
    AnnounceStep("prompt");
  }
  // The step travels as the event's message, which SendHudEvent can't carry, so the event is
  // broadcast directly. "prompt" opens the lesson and "complete" ends it.
  static void AnnounceStep(const char* step) {
    GameEvents::BroadcastHUDEvent({.eventType = HUD_EVENT_TYPE::tutorial_boost, .eventMessage = step});
    Play(1);
  }
  // The same image shows either a thumb or a key, so its sprite tells which control the lesson
  // presents.
  std::string ThumbSprite() { return Find("Thumbprint/ThumbImage")->Get<Image>()->Sprite(); }
};

TEST_F(BoostLessons, ShowTheSwipe) {
  UseTouch();
  BeginLesson();
  EXPECT_EQ(ConversationText(), "<color=#FBD900>SWIPE UP</color> TO BOOST");
  EXPECT_EQ(ThumbSprite(), "control/thumb");
  EXPECT_TRUE(IsShown("TutorialAnimator/Up/Arrows"));
}

TEST_F(BoostLessons, ShowTheKeyToKeyboardPlayers) {
  UseKeyboard();
  BeginLesson();
  EXPECT_EQ(ConversationText(), "<sprite name=Key_Up> TO BOOST");
  // Only the picture changes for the keyboard: the arrows still point up, as they do for the
  // swipe.
  EXPECT_EQ(ThumbSprite(), "key/up");
  EXPECT_TRUE(IsShown("TutorialAnimator/Up/Arrows"));
}

TEST_F(BoostLessons, ChangeTheControlsToTheSwipe) {
  // The lesson tells touch players to swipe, which would do nothing with the double tap chosen. It
  // therefore has to replace the setting, or the waiting race could not go on.
  UserSettingsData::SetBoostControls(UserSettingsData::Boost::DoubleTap);
  BeginLesson();
  EXPECT_EQ(UserSettingsData::BoostControls(), UserSettingsData::Boost::SwipeUp);
}

TEST_F(BoostLessons, EndWhenThePlayerBoosts) {
  BeginLesson();
  AnnounceStep("complete");
  EXPECT_FALSE(IsShown("Thumbprint"));
  EXPECT_FALSE(IsShown("TutorialAnimator/Up/Arrows"));
}

// The arrows that move in the direction of a swipe until a flag of their animator is cleared.
struct SwipeArrows : GameHud {
  // This has to stay above the animator, which is taken from it: members are initialised in the
  // order of their declaration.
  const Ref<SceneObject> swipes = Find("TutorialAnimator");
  const Ref<Animator> animator = swipes->Get<Animator>();

  SwipeArrows() {
    swipes->SetActive(true);
    ShowSwipeUp();
  }
  void ShowSwipeUp() const {  // like the boost lesson
    // The flag is set before the animation starts, since the arrows move only as long as it is
    // set.
    animator->SetBool("boost", true);
    animator->Play("SwipeUp");
    Frames(3);
  }
};

TEST_F(SwipeArrows, PointInOneDirection) {
  EXPECT_TRUE(IsShown("TutorialAnimator/Up/Arrows"));
  EXPECT_FALSE(IsShown("TutorialAnimator/Down/Arrows"));
}

TEST_F(SwipeArrows, StillMoveAfterAPause) {
  swipes->SetActive(false);  // the HUD is hidden during a pause
  // ShowSwipeUp isn't called again here, so both the animation and the flag have to survive the
  // time in which the object is inactive.
  swipes->SetActive(true);
  EXPECT_TRUE(IsShown("TutorialAnimator/Up/Arrows"));
  EXPECT_TRUE(animator->GetBool("boost"));
}

TEST_F(SwipeArrows, DisappearAfterTheSwipeUntilTheNextLesson) {
  animator->SetBool("boost", false);
  // Clearing the flag doesn't remove the arrows at once, so the test gives them 1.2 s to
  // disappear.
  Play(1.2);
  EXPECT_FALSE(IsShown("TutorialAnimator/Up/Arrows"));
  ShowSwipeUp();
  EXPECT_TRUE(IsShown("TutorialAnimator/Up/Arrows"));
  // The arrows must not keep a low alpha from their last disappearance, or the next lesson would
  // show them faintly or not at all.
  EXPECT_EQ(Find("TutorialAnimator/Up/Arrows")->Get<CanvasGroup>()->Alpha(), 1);
}

// ---- jumps and braking

struct DrivingLessons : LessonHud {
  // The race begins here, before a test chooses touch or keyboard. That is early enough, because
  // the lesson itself opens only in BeginLesson.
  DrivingLessons() {
    Begin(*DTraining::Training()->races.at(0));
    SendHudEvent(HUD_EVENT_TYPE::cacheTutorialPopups);
  }
  void BeginLesson(HUD_EVENT_TYPE lesson) {
    SendHudEvent(lesson);
    Play(1);
  }
  // Closes the popup directly, without the jump or the braking that the lesson asks for. The
  // thumbprint, arrows and highlight must go with the popup, and the second gives them time for
  // it.
  void CloseLesson() {
    popups->CurrentPopup()->ClosePopup();
    Play(1);
  }
  float BoostBarHighlight() { return MaxAlphaWithin(2, Find("hintBoostBarHighlight")); }
};

TEST_F(DrivingLessons, HighlightTheBoostBarForJumps) {
  UseTouch();
  BeginLesson(HUD_EVENT_TYPE::tutorial_jump);
  EXPECT_EQ(ConversationText(), Data_UI::TutorialPopup().Tutorial_Jump_Tobrel()->Body());
  EXPECT_TRUE(IsShown("Thumbprint"));
  EXPECT_GT(BoostBarHighlight(), .8f);
  CloseLesson();
  EXPECT_FALSE(IsShown("Thumbprint"));
  // A maximum of 0 means that the highlight stays dark for the full 2 s, not just at a low point
  // between two bright ones.
  EXPECT_EQ(BoostBarHighlight(), 0);
}

TEST_F(DrivingLessons, ShowNoThumbForJumpsToKeyboardPlayers) {
  UseKeyboard();
  BeginLesson(HUD_EVENT_TYPE::tutorial_jump);
  // Makes sure that the lesson is open. Otherwise the missing thumbprint would prove nothing.
  EXPECT_NE(ConversationText(), "");
  EXPECT_FALSE(IsShown("Thumbprint"));
}

TEST_F(DrivingLessons, ShowTheSwipeForBraking) {
  UseTouch();
  BeginLesson(HUD_EVENT_TYPE::tutorial_brake);
  EXPECT_EQ(ConversationText(), Data_UI::TutorialPopup().Tutorial_Brake_Wrenna()->Body());
  EXPECT_TRUE(IsShown("Thumbprint"));
  EXPECT_TRUE(IsShown("TutorialAnimator/Down/Arrows"));
  CloseLesson();
  EXPECT_FALSE(IsShown("Thumbprint"));
  EXPECT_FALSE(IsShown("TutorialAnimator/Down/Arrows"));
}

// ---- the objective

// Training races have no loading screen to read, so a character announces the objective at the start.
TEST_F(LessonHud, InTheTrainingACharacterAnnouncesTheObjective) {
  const struct {
    size_t race;  // index in the training
    const char* text;
    const char* character;
  } cases[] = {
      {.race = 1, .text = "SURVIVE TO THE END", .character = "person/Wrenna"},
      {.race = 2, .text = "<color=#FBD900>SMASH</color> INTO THE TANKER FOR A TAKEDOWN", .character = "person/Vorlan"},
  };
  // The alpha is read from the group around the pause button. The group is looked up once, as the
  // same race screen serves both races.
  const Ref<CanvasGroup> pauseButton = Find("LeftGroup")->Get<CanvasGroup>();
  for (const auto& [race, text, character] : cases) {
    Begin(*DTraining::Training()->races.at(race));
    SendHudEvent(HUD_EVENT_TYPE::showMissionBrief, /*delay=*/1);
    Play(3.8);  // the text stays until the end of the fourth second
    EXPECT_EQ(ConversationText(), text);
    EXPECT_THAT(Shown(popups->CurrentPopup()->object), testing::HasSubstr(character));
    EXPECT_EQ(pauseButton->Alpha(), 0);
    // 4.8 s have now passed since the event, so the fourth second is over: the text must be gone
    // and the pause button back before the loop begins the next race.
    Play(1);
    EXPECT_EQ(ConversationText(), "");
    EXPECT_EQ(pauseButton->Alpha(), 1);
  }
}
