/*
 * Tests the toasts that announce mission progress, with the real widget and simulated time. Toasts
 * enter a queue either directly through ToastManager::ScheduleToastMessage or through OnProgress
 * of the player's missions, and ToastManager::CanShowToasts decides whether the queue may open.
 * Play then advances the animation, so the expectations depend on the durations adding up since
 * the toast was allowed or scheduled. The fixture looks up the panel and its progress bar once,
 * and the tests read from them what the player would see.
 */
#include "core/Timers.h"
#include "engine/interface/Template.h"
#include "engine/window/Screen.h"
#include "game/data/sheets/ui/Character.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/profile/UserData.h"
#include "game/profile/UserMissionsData.h"
#include "tests/World.h"
#include "tests/ui/missions/TestMissions.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/ProgressBar.h"
#include "ui/missions/ToastManager.h"

using namespace engine;
using namespace world;

struct Toasts : testing::Test {
  Toasts() {
    Make<Timers>();
    panel = Templates::Make("widgets/ToastManager", nullptr)->FindDescendant("Container");
    bar = panel->Get<ProgressBar>(Scope::Descendants, Inactive::Include);
    Frames(2);
  }
  static void Schedule(Row<DCopy> title, const ToastManager::Progress& progress) {
    ToastManager::ScheduleToastMessage(title, Data_UI::Character().Char_Wrenna(), progress);
  }
  Ref<SceneObject> panel;
  Ref<ProgressBar> bar;
};

// A toast slides in for half a second, fills its bar, stays for 1.75 s and slides out again.
TEST_F(Toasts, AreShownOneAfterAnotherWhenAllowed) {
  const Ref<TextLabel> title = panel->FindDescendant("Title")->Get<TextLabel>();
  ToastManager::CanShowToasts(/*to=*/false);  // as during a race
  Schedule(UICopy::General_Race(), {.current = 3, .max = 5, .previous = 1});
  Schedule(UICopy::General_Continue(), {.current = 5, .max = 5, .previous = 1});
  Schedule(UICopy::General_Race(), {.current = 4, .max = 5, .previous = 1});  // dropped, since its title is waiting already
  Play(1);
  EXPECT_FALSE(panel->IsActive());
  EXPECT_TRUE(ToastManager::AnyToastsPending());
  ToastManager::CanShowToasts(/*to=*/true);
  Play(.3);  // the first toast slides in
  EXPECT_EQ(bar->GetValue(), 1) << "the bar doesn't start with the progress that was last shown";
  Play(1.5);  // 1.8 s: its bar is full
  EXPECT_EQ(title->Text(), UICopy::General_Race()->copy());
  EXPECT_FALSE(panel->FindDescendant("Done")->IsActive());
  EXPECT_EQ(bar->GetValue(), 3);
  // 4.8 s after the permission: the first toast has slid in, filled its bar, stayed and left, and
  // the second has taken its place.
  Play(3);  // the second toast is open
  EXPECT_EQ(title->Text(), UICopy::General_Continue()->copy());
  Play(1.2);                                               // the bar of the second toast is full
  EXPECT_TRUE(panel->FindDescendant("Done")->IsActive());  // 5 of 5
  // The third request has left nothing behind, and a toast that is already on the screen doesn't
  // count as pending.
  EXPECT_FALSE(ToastManager::AnyToastsPending());
  Play(4);
  EXPECT_FALSE(panel->IsActive());
}

TEST_F(Toasts, SingleRaceGoalsAreAnnouncedOnlyWhenReached) {
  ToastManager::CanShowToasts(false);
  const auto mission = NewMission("ChallengeMission_21");
  // The unfinished mission has to come first, since nothing empties the queue between the passes.
  // Toasts stay forbidden, so that the one for the reached goal waits in the queue, where it can
  // be observed.
  for (const bool isReached : {false, true}) {
    if (isReached) mission->SetProgress(mission->Required());
    Storage::User().MissionsData().OnProgress(mission);
    EXPECT_EQ(ToastManager::AnyToastsPending(), isReached);
  }
}

TEST_F(Toasts, ShowDistancesInThePlayersUnit) {
  ToastManager::CanShowToasts(true);
  const auto mission = NewDistanceMission();
  mission->SetProgress(1609);  // m; a mile
  // Makes one mile the progress that was last shown, so the bar runs from 1609 m to 3219 m, which
  // is from 1 to 2 in miles.
  mission->SetProgressAsSeen();
  mission->SetProgress(3219);  // two miles
  Storage::User().MissionsData().OnProgress(mission);
  Play(.3);
  EXPECT_NEAR(bar->GetValue(), 1, .01f) << "the bar starts with the progress that was last shown";
  Play(2.7);
  std::string shownText;
  // The space after each label ensures that the expected text is found within one label and isn't
  // pieced together from two.
  for (auto& label : panel->All<TextLabel>(Scope::Descendants)) shownText += label->Text() + " ";
  EXPECT_THAT(shownText, testing::HasSubstr("2.0/5.0mi"));
  EXPECT_NEAR(bar->GetValue(), 2, .01f);
}

TEST_F(Toasts, ATouchDismissesThem) {
  ToastManager::CanShowToasts(true);
  for (const int target : {1, 5}) {  // without a progress bar, and with one that is still filling
    Schedule(UICopy::General_Race(), {.current = target, .max = target});
    Play(.6);
    EXPECT_EQ(panel->FindDescendant("Progress")->IsActive(), target > 1);
    panel->Get<KovraButton>()->onClick();
    Play(.6);
    EXPECT_FALSE(panel->IsActive());
    // Gives the interrupted animation time to go on, which must not open the panel again.
    Play(3);
    EXPECT_FALSE(panel->IsActive());
  }
}

TEST_F(Toasts, SlideInFromTheEdgeAlsoAfterARotation) {
  for (const auto& [width, height] : {std::pair(1920, 1080), {1080, 1920}}) {
    Screen::SetDeviceSize(width, height);
    Frames(2);
    Schedule(UICopy::General_Race(), {.current = 1, .max = 5});
    Frames(2);
    EXPECT_GT(RectOf(*panel).AnchoredPosition().y, RectOf(*panel).Height()) << "the panel starts outside the screen";
    Play(1);
    EXPECT_EQ(RectOf(*panel).AnchoredPosition().y, 0);
    // Lets the toast finish, so that the next orientation starts with a closed panel.
    Play(6);
  }
}
