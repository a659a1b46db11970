#include "core/Timers.h"
#include "engine/interface/Template.h"
#include "engine/window/Screen.h"
#include "game/data/sheets/missions/RandomMissions.h"
#include "game/data/sheets/ui/Character.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserMissionsData.h"
#include "tests/World.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/ProgressBar.h"
#include "ui/missions/ToastManager.h"
using namespace engine;
using namespace world;

TEST(Toasts, AreShownOneAfterAnotherWhenAllowed) {
  Make<Timers>();
  const Ref<SceneObject> toasts = Templates::Make("widgets/ToastManager", nullptr);
  const Ref<SceneObject> panel = toasts->FindDescendant("Container");
  const Ref<TextLabel> title = panel->FindDescendant("Title")->Get<TextLabel>();
  const auto schedule = [](Row<DCopy> text, int current) {
    ToastManager::ScheduleToastMessage(text, Data_UI::Character().Char_Wrenna(), {.current = current, .max = 5, .previous = 1});
  };
  Frames(2);
  ToastManager::CanShowToasts(false);  // a race runs
  schedule(UICopy::General_Race(), 3);
  schedule(UICopy::General_Continue(), 5);
  schedule(UICopy::General_Race(), 4);
  Play(1);
  EXPECT_FALSE(panel->IsActive());
  EXPECT_TRUE(ToastManager::AnyToastsPending());
  ToastManager::CanShowToasts(true);
  Play(.3);
  const Ref<ProgressBar> bar = panel->Get<ProgressBar>(Scope::Descendants);
  EXPECT_EQ(bar->GetValue(), 1) << "the bar starts with the progress that was last shown";
  Play(1.5);
  EXPECT_EQ(title->Text(), UICopy::General_Race()->copy());
  EXPECT_FALSE(panel->FindDescendant("Done")->IsActive());
  EXPECT_EQ(bar->GetValue(), 3);
  Play(3);
  EXPECT_EQ(title->Text(), UICopy::General_Continue()->copy());
  Play(1.2);
  EXPECT_TRUE(panel->FindDescendant("Done")->IsActive());  // 5 of 5
  EXPECT_FALSE(ToastManager::AnyToastsPending());          // the duplicate was dropped
  Play(4);
  EXPECT_FALSE(panel->IsActive());
}

TEST(Toasts, SingleRaceGoalsAreAnnouncedOnlyWhenReached) {
  Make<Timers>();
  Templates::Make("widgets/ToastManager", nullptr);
  ToastManager::CanShowToasts(false);
  const auto mission = MakeShared<MissionData>(1, DMission::GetMission("ChallengeMission_21"), 1, 0.f);
  for (const bool isReached : {false, true}) {
    if (isReached) mission->SetProgress(mission->Required());
    Storage::User().MissionsData().OnProgress(mission);
    EXPECT_EQ(ToastManager::AnyToastsPending(), isReached);
  }
}

TEST(Toasts, ShowDistancesInThePlayersUnit) {
  Make<Timers>();
  const Ref<SceneObject> panel = Templates::Make("widgets/ToastManager", nullptr)->FindDescendant("Container");
  Frames(2);
  ToastManager::CanShowToasts(true);
  Row<DMission> drive;
  for (const Row<DMission> row : Data_Missions::RandomMissions())
    if (row->condition == DMission::eGoalCondition::DistanceDriven && !row->singleRaceGoal) drive = row;
  const auto mission = MakeShared<MissionData>(1, drive, 1, 0.f);
  mission->SetProgress(1609);  // m
  mission->SetProgressAsSeen();
  mission->SetProgress(3219);
  Storage::User().MissionsData().OnProgress(mission);
  Play(.3);
  EXPECT_NEAR(panel->Get<ProgressBar>(Scope::Descendants)->GetValue(), 1, .01f)
      << "the bar starts with the progress that was last shown";
  Play(2.7);
  std::string shownText;
  for (auto& label : panel->All<TextLabel>(Scope::Descendants)) shownText += label->Text() + " ";
  EXPECT_THAT(shownText, testing::HasSubstr("2.0/5.0mi"));
  EXPECT_NEAR(panel->Get<ProgressBar>(Scope::Descendants)->GetValue(), 2, .01f);
}

TEST(Toasts, ATouchDismissesThem) {
  Make<Timers>();
  const Ref<SceneObject> toasts = Templates::Make("widgets/ToastManager", nullptr);
  const Ref<SceneObject> panel = toasts->FindDescendant("Container");
  Frames(2);
  ToastManager::CanShowToasts(true);
  for (const int target : {1, 5}) {  // without a progress bar, and with one that is still filling
    ToastManager::ScheduleToastMessage(
        UICopy::General_Race(), Data_UI::Character().Char_Wrenna(), {.current = target, .max = target});
    Play(.6);
    EXPECT_EQ(panel->FindDescendant("Progress")->IsActive(), target > 1);
    panel->Get<KovraButton>()->onClick();
    Play(.6);
    EXPECT_FALSE(panel->IsActive());
    Play(3);
    EXPECT_FALSE(panel->IsActive());
  }
}

TEST(Toasts, SlideInFromTheEdgeAlsoAfterARotation) {
  Make<Timers>();
  Screen::SetDeviceSize(1920, 1080);
  const Ref<SceneObject> panel = Templates::Make("widgets/ToastManager", nullptr)->FindDescendant("Container");
  Frames(2);
  for (const bool isUpright : {false, true}) {
    if (isUpright) Screen::SetDeviceSize(1080, 1920);
    Frames(2);
    ToastManager::ScheduleToastMessage(UICopy::General_Race(), Data_UI::Character().Char_Wrenna(), {.current = 1, .max = 5});
    Frames(2);
    EXPECT_GT(RectOf(*panel).AnchoredPosition().y, RectOf(*panel).Height()) << "the panel starts outside the screen";
    Play(1);
    EXPECT_EQ(RectOf(*panel).AnchoredPosition().y, 0);
    Play(6);
  }
}
