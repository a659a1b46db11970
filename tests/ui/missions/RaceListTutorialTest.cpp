#include "engine/core/Assets.h"
#include "engine/core/Value.h"
#include "game/data/sheets/common/SlotCases.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "ui/cases/CaseContentPopup.h"
#include "ui/cases/CaseSlot.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/home/HomeRaceModule.h"
#include "ui/home/HomeScreen.h"
#include "ui/home/RaceListModule.h"
#include "ui/missions/RaceListTutorial.h"
using namespace engine;
using namespace world;

namespace {

struct RaceListTutorials : Interface {
  // Returns the step at which the tutorial continues when the race tab opens.
  int StepAfterOpening(Tutorial tutorial, int step) {
    UserTutorialData& tutorials = Storage::User().TutorialData();
    tutorials.SetTutorialProgress(tutorial, step, {.forceIfLess = true});
    const Ref<SceneObject> list = Templates::Make("home/RaceListModule", screens->Canvas()->object);
    list->Get<UI::Home::RaceListTutorial>()->Continue();
    list->Destroy();  // its conversation needs the whole home screen
    return tutorials.GetTutorialProgress(tutorial);
  }
};

}  // namespace

TEST_F(RaceListTutorials, TheRaceIsRepeatedIfItsCaseIsMissing) {
  SignIn();
  UserTutorialData& tutorials = Storage::User().TutorialData();
  EXPECT_EQ(StepAfterOpening(Tutorial::VersusRace1, 2), 1);
  tutorials.SetTutorialComplete(Tutorial::VersusRace1);
  EXPECT_EQ(StepAfterOpening(Tutorial::VersusRace2, 3), 1);
  EXPECT_TRUE(tutorials.IsTutorialCompleted(Tutorial::VersusRace1));

  bool isThere = false;
  Storage::User().CaseData().SetCaseAsPending(
      Data_Common::SlotCases().Tutorial_Versus_Step2(), delegateLoaded(this, [&](Row<DServerCall>, int) { isThere = true; }));
  ASSERT_TRUE(Await([&] { return isThere; }));
  EXPECT_EQ(StepAfterOpening(Tutorial::VersusRace2, 2), 2);
}

TEST_F(RaceListTutorials, TheFingerFollowsTheEventsTabWhenTheDeviceRotates) {
  Templates::SetText("screens/HomeScreen", ReadAsset("templates/screens/HomeScreen.json"));  // the real one
  SignIn();
  UserTutorialData& tutorials = Storage::User().TutorialData();
  for (const Tutorial done : {Tutorial::VersusRace1, Tutorial::Upgrade, Tutorial::VersusRace2}) tutorials.SetTutorialComplete(done);
  tutorials.SetTutorialProgress(Tutorial::EndlessTakedown, 1);
  UIScreenManager::SwitchScreen(UIScreenType::Home);
  ASSERT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Conversation); }));
  for (const auto& [width, height] : {std::pair(1080, 1920), {1920, 1080}, {1080, 1920}}) {
    Screen::SetDeviceSize(width, height);
    Play(2);
    const Ref<engine::RectTransform> tab =
        UIScreenManager::GetCurrentScreenInstance<HomeScreen>()->mainNav->GetButtonRT(MainNavModules::Events);
    EXPECT_TRUE(tab->object->Get<UI::Popups::ConversationPopup>(Scope::Ancestors))
        << "the tab is lifted above the dark background, width " << width;
  }
}

TEST_F(RaceListTutorials, TheSecondCaseOffersNotifications) {
  Templates::SetText("screens/HomeScreen", ReadAsset("templates/screens/HomeScreen.json"));  // the real one
  SignIn();
  UserTutorialData& tutorials = Storage::User().TutorialData();
  for (const Tutorial done : {Tutorial::VersusRace1, Tutorial::Upgrade}) tutorials.SetTutorialComplete(done);
  tutorials.SetTutorialProgress(Tutorial::VersusRace2, 2);
  const Row<DCase> won = Data_Common::SlotCases().Tutorial_Versus_Step2();
  AwaitAnswer([won](auto callback) { Storage::User().CaseData().SetCaseAsPending(won, callback); });
  UIScreenManager::SwitchScreen(UIScreenType::Home);
  ASSERT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Conversation); })) << "a finger points at the case";

  const auto press = [&] {
    UIScreenManager::GetCurrentScreenInstance<HomeScreen>()->RaceModule()->RaceListModule()->CaseSlots()[0]->OnClicked();
    Play(1);
    return popups->GetPopupInstance<UI::Popups::CaseContentPopup>(UIPopupType::CaseContent);
  };
  const auto content = press();
  ASSERT_TRUE(content);
  content->OnStartUnlockCaseClicked();
  ASSERT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Tutorial_Notification); }));
  Play(1);
  popups->CurrentPopup()->ClosePopup();
  EXPECT_TRUE(Await([&] { return tutorials.GetTutorialProgress(Tutorial::VersusRace2) == 3; }));
  ASSERT_TRUE(press());
  const Ref<SceneObject> free = root->FindDescendant("FreeButton");  // the finger has lifted it out of the popup
  ASSERT_TRUE(free);
  EXPECT_TRUE(free->IsActive());
}

TEST_F(RaceListTutorials, TheMissionsAreIntroducedOnce) {
  Templates::SetText("screens/HomeScreen", ReadAsset("templates/screens/HomeScreen.json"));  // the real one
  SignIn();
  UserTutorialData& tutorials = Storage::User().TutorialData();
  tutorials.ForceSetAllTutorialProgressComplete();
  AwaitAnswer([](auto answer) { Storage::User().SetGuestName(1, 1, 1, answer); });
  AwaitAnswer([](auto answer) { Storage::User().SetInBuiltAvatar(1, nullptr, answer); });
  Storage::User()
      .ProgressData()
      .GetVersusInfo(Data_Gameplay::Versus().Versus_4p())
      ->ParseServerData(Value::Map{{"league", "Versus_4p_League01"}, {"score", UserTutorialData::VersusPointsToUnlockMissions}});
  tutorials.SetTutorialProgress(Tutorial::MissionsPanel, 1, {.forceIfLess = true});
  for (const bool isFirst : {true, false}) {
    UIScreenManager::SwitchScreen(UIScreenType::Home);
    ASSERT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Home && !UIScreenManager::Transitioning(); }));
    Play(6);
    EXPECT_EQ(popups->IsPopupOpen(UIPopupType::Conversation), isFirst);
    EXPECT_FALSE(
        UIScreenManager::GetCurrentScreenInstance()->object->FindDescendant("Missions")->FindDescendant("Lock")->IsActive());
    UIPopupManager::CloseAllActivePopups();
    Play(1);
    Go(UIScreenType::Rewards);
  }
}
