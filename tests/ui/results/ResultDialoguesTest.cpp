// Dialogues beside the results of a race.
#include <set>
#include "engine/interface/Pointer.h"
#include "engine/window/Screen.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserData.h"
#include "game/race/modes/DTraining.h"
#include "game/race/session/GameEngine.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/results/Results.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/dialogue/ConversationPopupBaseModule.h"

using namespace engine;

TEST_F(Results, InPortraitTheCarIsVisibleBetweenEarningsAndDialogue) {
  Screen::SetDeviceSize(1080, 1920);
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::VersusRace1, 1);
  Finish({.isWon = true});
  world::Play(4);
  const auto edge = [&](const char* name, Vector2 corner) {
    const Ref<RectTransform> rect = module->object->FindDescendant(name)->Get<RectTransform>();
    return rect->ToScreen()(rect->Rect().At(corner)).y;
  };
  EXPECT_GT(edge("BonusesContainer", {0, 0}) - edge("ConvoPlace", {0, 1}), 320);
}

TEST_F(Results, InPortraitTheEarningsStayAboveTheUpcomingDialogue) {
  Screen::SetDeviceSize(1080, 1920);
  CompleteMission();
  Finish({.isWon = true});
  ASSERT_TRUE(module->HasDialogToShow());
  const auto bottomEdge = [&] {
    const Ref<RectTransform> earnings = module->object->FindDescendant("BonusesContainer")->Get<RectTransform>();
    return earnings->ToScreen()(earnings->Rect().min).y;
  };
  world::Play(1.3f);
  const float bottomBeforeDialogue = bottomEdge();
  world::Play(5);
  EXPECT_NEAR(bottomEdge(), bottomBeforeDialogue, 1);
  const Ref<RectTransform> speaker = module->object->FindDescendant("ConvoPlace")->Get<RectTransform>();
  EXPECT_GT(bottomBeforeDialogue, speaker->ToScreen()(speaker->Rect().max).y);
}

TEST_F(Results, TheDialogueDoesNotJump) {
  for (const bool isOfMission : {false, true}) {
    SCOPED_TRACE(isOfMission);
    Storage::User().TutorialData().SetTutorialProgress(Tutorial::VersusRace1, isOfMission ? 99 : 1);
    if (isOfMission) CompleteMission();
    Finish({.isWon = true});
    std::set<std::pair<int, int>> places;
    for (int frame = 0; frame < 50; ++frame) {
      world::Frames();
      const auto conversation = popups->CurrentPopup().As<UI::Popups::ConversationPopup>();
      if (!conversation || conversation->object->Get<CanvasGroup>()->Alpha() <= 0) continue;
      const Vector3 place = conversation->currentPanel->repositionPanel->Position();
      places.insert({int(place.x), int(place.y)});
    }
    EXPECT_EQ(places.size(), 1);
    const Ref<SceneObject> dialoguePlace = module->object->FindDescendant("ConvoPlace");
    EXPECT_NEAR(float(places.begin()->second), dialoguePlace->Transform()->Position().y, 3);
    Screen::SetDeviceSize(isOfMission ? 1080 : 1920, isOfMission ? 1920 : 1080);  // rotates the device
    world::Play(1);
    const auto conversation = popups->CurrentPopup().As<UI::Popups::ConversationPopup>();
    EXPECT_LT(Distance(conversation->currentPanel->repositionPanel->Position(), dialoguePlace->Transform()->Position()), 3);
    UIPopupManager::CloseAllActivePopups();
    module->object->Parent()->Destroy();
    world::Play(1);
  }
}

TEST_F(Results, ALostTrainingRaceHasToBeRetried) {
  race = DTraining::Training()->races.back();
  race->gameMode = DTraining::Training();
  race->carOverride = "Car=mini";
  race->SetAsCurrentRace(1);
  for (const bool won : {false, true}) {
    Finish({.isWon = won, .racers = 1});
    world::Play(4);
    EXPECT_THAT(Interface::Texts(popups->CurrentPopup()->object), testing::Contains(won ? "MISSION COMPLETE" : "FAIL"));
    EXPECT_EQ(Shown(module->object->FindDescendant("ButtonsContainer")), won ? "Practice | Continue black" : "Retry black");
    EXPECT_STREQ(Tint(module->object->FindDescendant("ButtonRetry")->Get<Image>()->GetColor()), won ? "" : " yellow");
    UIPopupManager::CloseAllActivePopups();
    module->object->Parent()->Destroy();
  }
}

// New players see little more than the dialogue, but the title "Results" alone would look like a win.
TEST_F(Results, NewPlayersSeeTheirVersusPositionUnlessTheyWin) {
  Storage::User().ProgressData().AddEventInfo(MakeShared<VersusInfo>(Data_Gameplay::Versus().Versus_4p()));
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::VersusRace1, 1);
  RaceInVersus();
  Finish({.place = 1, .isWon = true, .racers = 4});  // positions that earn a case count as a win
  world::Play(4);
  EXPECT_EQ(ResultText("RaceResultPosition"), "2nd");
  EXPECT_TRUE(module->object->FindDescendant("RaceResultPosition")->IsActive());
  EXPECT_FALSE(module->object->FindDescendant("RaceResultVersusPoints")->IsActive());
  const auto dialogue = UIPopupManager::Instance()->GetPopupInstance<UI::Popups::ConversationPopup>(UIPopupType::Conversation);
  EXPECT_EQ(dialogue->ConvoData(), Data_UI::TutorialPopup().Tutorial_VersusEnd())
      << "second place isn't praised as a first victory";
  module->object->FindDescendant("ButtonRetry")->Get<KovraButton>()->onClick();
  world::Play(1);
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Conversation)) << "the dialogue closes when the car selection opens";
}

// After the first daily challenge, a character asks the player to come back every day; the dialogue's button continues.
TEST_F(Results, TheFirstDailyChallengeEndsWithADialogue) {
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::EndlessTakedown, 1);
  StartDailyRun(Data_Gameplay::Challenges().Daily_Distance());
  Finish({.racers = 1});
  world::Play(7);
  EXPECT_EQ(Shown(module->object),
      "Finish | Earnings | Drift | 10.0s | icon/cash | 100 | Close Call | x2 | icon/cash | 20 | Total yellow | icon/cash | "
      "120 yellow | icon/cup | Retry");
  const auto dialogue = popups->CurrentPopup().As<UI::Popups::ConversationPopup>();
  ASSERT_TRUE(dialogue);
  EXPECT_EQ(Shown(dialogue->object),
      "person/Vorlan | crest/DDS_black | Vorlan yellow | The Cavalry | They're on the streets day and night, and they don't take "
      "days off. Come back every day and keep them busy. | Continue black");
  EXPECT_EQ(Storage::User().TutorialData().GetTutorialProgress(Tutorial::EndlessTakedown), 2);
}

// The results' own button continues the dialogue, and shows the player's answer.
TEST_F(Results, TheContinueButtonAnswersTheMissionDialogue) {
  CompleteMission();
  Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
  Finish({.isWon = true});
  world::Play(7);
  const Ref<SceneObject> next = module->object->FindDescendant("ButtonContinue");
  EXPECT_TRUE(PointerDispatcher::CanTouch(*next));
  for (const char* speaker : {"Sarnoval", "Vorlan"}) {  // one after the other
    EXPECT_THAT(Shown(popups->CurrentPopup()->object), testing::HasSubstr(speaker));
    next->Get<KovraButton>()->onClick();
    world::Play(3);
  }
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::Home);
}
