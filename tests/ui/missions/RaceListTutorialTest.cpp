#include "game/data/sheets/common/SlotCases.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/toolkit/framework/Interface.h"
#include "ui/missions/RaceListTutorial.h"
using namespace engine;
using namespace world;

namespace {

struct RaceListLessons : Interface {
  // the step at which the lesson goes on when the race tab opens
  int StepAfterOpening(Tutorial lesson, int step) {
    UserTutorialData& tutorials = Storage::User().TutorialData();
    tutorials.SetTutorialProgress(lesson, step, true);
    const Ref<SceneObject> list = Templates::Make("home/RaceListModule", screens->Canvas()->object);
    list->Get<UI::Home::RaceListTutorial>()->Continue();
    list->Destroy();  // what it says needs the whole home screen
    return tutorials.GetTutorialProgress(lesson);
  }
};

}  // namespace

TEST_F(RaceListLessons, ARaceWhoseCaseIsGoneIsDrivenAgain) {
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
