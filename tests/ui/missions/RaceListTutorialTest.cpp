/*
 * Places a new player at a chosen step of a tutorial, opens the race tab and checks where the
 * tutorial continues. The first tests make just the tab's module and read the step back from the
 * profile. The later ones switch to the home screen, where conversation popups point a finger at
 * tabs and cases. The order of preparation matters: earlier tutorials are completed and cases
 * granted before the tab opens, because opening it decides how to go on.
 */
#include "engine/core/Assets.h"
#include "game/data/sheets/common/SlotCases.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/ServerAnswers.h"
#include "tests/ui/home/WholeHome.h"
#include "tests/ui/missions/TestMissions.h"
#include "ui/cases/CaseContentPopup.h"
#include "ui/cases/CaseSlot.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/home/HomeRaceModule.h"
#include "ui/home/RaceListModule.h"
#include "ui/missions/RaceListTutorial.h"

using namespace engine;
using namespace world;

namespace {

// A new player in the race tab; the home screen has its real template.
struct RaceListTutorials : Interface {
  // Bound before the constructor signs the player in, so it relies on the profile keeping this
  // object when signing in.
  UserTutorialData& tutorials = Storage::User().TutorialData();
  RaceListTutorials() {
    // Has to happen before a home screen is created, since the screen is built from this text.
    Templates::SetText("screens/HomeScreen", ReadAsset("templates/screens/HomeScreen.json"));
    SignIn();
  }
  static void WinTutorialCase() {
    const Row<DCase> won = Data_Common::SlotCases().Tutorial_Versus_Step2();
    AwaitSuccess([won](auto answer) { Storage::User().CaseData().SetCaseAsPending(won, answer); });
  }
  // Returns the step at which the tutorial continues when the race tab opens.
  int StepAfterOpening(Tutorial tutorial, int step) {
    // Progress normally moves forward; the option also permits a step below the one already
    // reached.
    tutorials.SetTutorialProgress(tutorial, step, {.forceIfLess = true});
    const Ref<SceneObject> list = Templates::Make("home/RaceListModule", screens->Canvas()->object);
    list->Get<UI::Home::RaceListTutorial>()->Continue();
    list->Destroy();  // before the next frame, in which a conversation would begin that needs the whole home screen
    return tutorials.GetTutorialProgress(tutorial);
  }
};

}  // namespace

TEST_F(RaceListTutorials, AVersusRaceIsRepeatedIfItsCaseIsMissing) {
  // No case was won, so there is nothing to open, and the player has to race again to get one.
  EXPECT_EQ(StepAfterOpening(Tutorial::VersusRace1, VersusStep::OpenCase), VersusStep::DriveRace);
  tutorials.SetTutorialComplete(Tutorial::VersusRace1);
  EXPECT_EQ(StepAfterOpening(Tutorial::VersusRace2, VersusStep::OpenCaseAfterQuestion), VersusStep::DriveRace);
  // Going back in the second tutorial must not reopen the first, which is already complete.
  EXPECT_TRUE(tutorials.IsTutorialCompleted(Tutorial::VersusRace1));
}

TEST_F(RaceListTutorials, ContinueWithTheCaseIfThePlayerHasIt) {
  tutorials.SetTutorialComplete(Tutorial::VersusRace1);
  WinTutorialCase();
  // The same step as in the test above, but with a case pending, so the tutorial stays where it
  // is.
  EXPECT_EQ(StepAfterOpening(Tutorial::VersusRace2, VersusStep::OpenCase), VersusStep::OpenCase);
}

TEST_F(RaceListTutorials, TheFingerFollowsTheEventsTabWhenTheDeviceRotates) {
  // These tutorials are completed so that the one about the events tab is the one that continues.
  for (const Tutorial done : {Tutorial::VersusRace1, Tutorial::Upgrade, Tutorial::VersusRace2}) tutorials.SetTutorialComplete(done);
  tutorials.SetTutorialProgress(Tutorial::EndlessTakedown, EndlessTakedownStep::DriveRace);
  UIScreenManager::SwitchScreen(UIScreenType::Home);
  ASSERT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Conversation); }));
  // Goes from portrait to landscape and back, so both directions of the rotation are covered.
  for (const auto& [width, height] : {std::pair(1080, 1920), {1920, 1080}, {1080, 1920}}) {
    Screen::SetDeviceSize(width, height);
    Play(2);
    // Looked up again after each rotation, so the check applies to the button that the screen uses
    // now.
    const Ref<engine::RectTransform> tab =
        UIScreenManager::GetCurrentScreenInstance<HomeScreen>()->mainNav->GetButtonRT(MainNavModules::Events);
    // The finger's popup has lifted the tab above its dark background.
    EXPECT_TRUE(tab->object->Get<UI::Popups::ConversationPopup>(Scope::Ancestors))
        << "the tab isn't highlighted on a screen with a width of " << width;
  }
}

TEST_F(RaceListTutorials, TheSecondCaseOffersNotifications) {
  for (const Tutorial done : {Tutorial::VersusRace1, Tutorial::Upgrade}) tutorials.SetTutorialComplete(done);
  tutorials.SetTutorialProgress(Tutorial::VersusRace2, VersusStep::OpenCase);
  // Has to come before the home screen opens. Without a case the tutorial would go back to the
  // race instead of pointing at the slot.
  WinTutorialCase();
  UIScreenManager::SwitchScreen(UIScreenType::Home);
  ASSERT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Conversation); })) << "a finger points at the case";

  // Clicks the first slot and returns its popup, or an empty reference if none opened. It is used
  // twice: to start unlocking the case, and to look at it again once the tutorial has moved on.
  const auto openCase = [&] {
    UIScreenManager::GetCurrentScreenInstance<HomeScreen>()->RaceModule()->RaceListModule()->CaseSlots()[0]->OnClicked();
    Play(1);
    return popups->GetPopupInstance<UI::Popups::CaseContentPopup>(UIPopupType::CaseContent);
  };
  const auto content = openCase();
  ASSERT_TRUE(content);
  content->OnStartUnlockCaseClicked();
  // The offer comes between two steps: the tutorial moves on to the next one after it has been
  // closed.
  ASSERT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Tutorial_Notification); }));
  Play(1);
  popups->CurrentPopup()->ClosePopup();
  EXPECT_TRUE(Await([&] { return tutorials.GetTutorialProgress(Tutorial::VersusRace2) == VersusStep::OpenCaseAfterQuestion; }));
  ASSERT_TRUE(openCase());
  const Ref<SceneObject> freeButton = root->FindDescendant("FreeButton");  // the finger has lifted it out of the popup
  ASSERT_TRUE(freeButton);
  EXPECT_TRUE(freeButton->IsActive());
}

TEST_F(WholeHome, TheMissionsAreIntroducedOnce) {
  UnlockMissions();
  constexpr int introduceMissions = 1;  // the only step of this tutorial
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::MissionsPanel, introduceMissions, {.forceIfLess = true});
  // The first round plays the introduction. The second opens the same screen again and expects no
  // conversation.
  for (const bool isFirst : {true, false}) {
    Open();
    Play(6);  // the padlock opens
    EXPECT_EQ(popups->IsPopupOpen(UIPopupType::Conversation), isFirst);
    // Holds in both rounds: the panel stays unlocked even when the introduction isn't repeated.
    EXPECT_FALSE(home->object->FindDescendant("Missions")->FindDescendant("Lock")->IsActive());
    CloseAllPopups();
    Go(UIScreenType::Rewards);  // leaves the home screen, so that it opens again
  }
}
