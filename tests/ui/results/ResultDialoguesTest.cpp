// Dialogues beside the results of a race. Shown() lists texts and pictures, each with its colour unless that is white.
#include "engine/interface/Pointer.h"
#include "engine/window/Screen.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/race/modes/DTraining.h"
#include "tests/ui/results/ResultsScreen.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/dialogue/ConversationPopupBaseModule.h"

using namespace engine;
using UI::Popups::ConversationPopup;

namespace {

struct ResultDialogues : ResultsScreen {
  static constexpr float tolerance = 3;  // pixels by which a panel may miss its place

  static void BeginVersusTutorial() {
    Storage::User().TutorialData().SetTutorialProgress(Tutorial::VersusRace1, VersusStep::DriveRace);
  }
  Ref<ConversationPopup> Dialogue() const { return popups->CurrentPopup().As<ConversationPopup>(); }
  Vector2 PanelPosition() const { return Vector2(Dialogue()->currentPanel->repositionPanel->Position()); }
  Vector2 PlaceForPanel() const { return Vector2(Part("ConvoPlace")->Transform()->Position()); }

  // Checks that the dialogue appears at its place within a second, and stays there.
  void ExpectSteadyDialogue() {
    constexpr int framesPerSecond = 50;
    int visibleFrames = 0;
    for (int frame = 0; frame < framesPerSecond; ++frame) {
      world::Frames();
      const bool isVisible = Dialogue() && Dialogue()->object->Get<CanvasGroup>()->Alpha() > 0;
      if (!isVisible) continue;
      ++visibleFrames;
      EXPECT_NEAR(PanelPosition().y, PlaceForPanel().y, tolerance) << "frame " << frame;
    }
    EXPECT_GT(visibleFrames, 0);
  }
};

// ---- position

TEST_F(ResultDialogues, InPortraitTheCarIsVisibleBetweenEarningsAndDialogue) {
  constexpr float carHeight = 320;  // pixels
  BeginVersusTutorial();
  ShowResults({.isWon = true});
  world::Play(allAnimations);
  EXPECT_GT(BoxOf("BonusesContainer").min.y - BoxOf("ConvoPlace").max.y, carHeight);
}

TEST_F(ResultDialogues, InPortraitTheEarningsStayAboveTheUpcomingDialogue) {
  CompleteMission();
  ShowResults({.isWon = true});
  ASSERT_TRUE(module->HasDialogToShow());
  world::Play(1.3);  // the earnings are there, but not yet the dialogue
  const float bottomOfEarnings = BoxOf("BonusesContainer").min.y;
  world::Play(allAnimations);
  EXPECT_NEAR(BoxOf("BonusesContainer").min.y, bottomOfEarnings, 1);
  EXPECT_GT(bottomOfEarnings, BoxOf("ConvoPlace").max.y);
}

TEST_F(ResultDialogues, TheDialogueOfATutorialDoesNotJump) {
  BeginVersusTutorial();
  ShowResults({.isWon = true});
  ExpectSteadyDialogue();
}

TEST_F(ResultDialogues, TheDialogueOfAMissionDoesNotJump) {
  SkipTutorials();
  CompleteMission();
  ShowResults({.isWon = true});
  ExpectSteadyDialogue();
}

TEST_F(ResultDialogues, TheDialogueFollowsARotationOfTheDevice) {
  BeginVersusTutorial();
  ShowResults({.isWon = true});
  world::Play(1);
  SetPortrait(false);
  world::Play(1);
  EXPECT_LT(Distance(PanelPosition(), PlaceForPanel()), tolerance);
}

// ---- contents

TEST_F(ResultDialogues, ALostTrainingRaceHasToBeRetried) {
  ChooseRace(*DTraining::Training()->races.back(), DTraining::Training());
  ShowResults({.isWon = false, .racers = 1});
  world::Play(allAnimations);
  EXPECT_THAT(Texts(Dialogue()->object), testing::Contains("FAIL"));
  EXPECT_EQ(Shown(Part("ButtonsContainer")), "Retry black");
  EXPECT_STREQ(ColorSuffix(Part("ButtonRetry")->Get<Image>()->GetColor()), " yellow");
}

TEST_F(ResultDialogues, AWonTrainingRaceCanBePractised) {
  ChooseRace(*DTraining::Training()->races.back(), DTraining::Training());
  ShowResults({.isWon = true, .racers = 1});
  world::Play(allAnimations);
  EXPECT_THAT(Texts(Dialogue()->object), testing::Contains("MISSION COMPLETE"));
  EXPECT_EQ(Shown(Part("ButtonsContainer")), "Practice | Continue black");
  EXPECT_STREQ(ColorSuffix(Part("ButtonRetry")->Get<Image>()->GetColor()), "");
}

// During the tutorial, players see little more than the dialogue. Without the position, the title "Results" would look like a win.
TEST_F(ResultDialogues, ASecondPlaceInTheVersusTutorialIsShown) {
  BeginVersusTutorial();
  ChooseVersus();
  ShowResults({.place = 2, .isWon = true, .racers = 4});  // positions that earn a case count as a win
  world::Play(allAnimations);
  EXPECT_EQ(ResultText("RaceResultPosition"), "2nd");
  EXPECT_TRUE(Part("RaceResultPosition")->IsActive());
  EXPECT_FALSE(Part("RaceResultVersusPoints")->IsActive());
  EXPECT_EQ(Dialogue()->ConvoData(), Data_UI::TutorialPopup().Tutorial_VersusEnd()) << "second place is praised as a first victory";
}

TEST_F(ResultDialogues, ARetryClosesTheDialogue) {
  BeginVersusTutorial();
  ChooseVersus();
  ShowResults({.place = 4, .racers = 4});
  world::Play(allAnimations);
  ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::Conversation));
  Button("ButtonRetry")->onClick();
  world::Play(1);
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Conversation)) << "the dialogue stays open over the car selection";
}

// After the first daily challenge, a character asks the player to come back every day; the dialogue's button continues.
TEST_F(ResultDialogues, TheFirstDailyChallengeEndsWithADialogue) {
  UserTutorialData& tutorials = Storage::User().TutorialData();
  tutorials.SetTutorialProgress(Tutorial::EndlessTakedown, EndlessTakedownStep::DriveRace);  // the end of any race completes it
  ChooseChallenge(Data_Gameplay::Challenges().Daily_Distance());
  ShowResults({.racers = 1});
  world::Play(allAnimations);
  EXPECT_EQ(Shown(module->object),
      "Finish | Earnings | Drift | 10.0s | icon/cash | 100 | Close Call | x2 | icon/cash | 20 | Total yellow | icon/cash | "
      "120 yellow | icon/cup | Retry");
  ASSERT_TRUE(Dialogue());
  EXPECT_EQ(Shown(Dialogue()->object),
      "person/Vorlan | crest/DDS_black | Vorlan yellow | The Cavalry | They're on the streets day and night, and they don't take "
      "days off. Come back every day and keep them busy. | Continue black");
  EXPECT_EQ(tutorials.GetTutorialProgress(Tutorial::EndlessTakedown), EndlessTakedownStep::ReturnToEvents);
}

// The results' own button continues the dialogue, and shows the player's answer.
TEST_F(ResultDialogues, TheContinueButtonAnswersTheMissionDialogue) {
  SkipTutorials();
  CompleteMission();
  ShowResults({.isWon = true});
  world::Play(allAnimations);
  const Ref<KovraButton> next = Button("ButtonContinue");
  EXPECT_TRUE(PointerDispatcher::CanTouch(*next->object));
  for (const char* speaker : {"Sarnoval", "Vorlan"}) {  // one after the other
    EXPECT_THAT(Shown(Dialogue()->object), testing::HasSubstr(speaker));
    next->onClick();
    world::Play(3);
  }
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::Home);
}

}  // namespace
