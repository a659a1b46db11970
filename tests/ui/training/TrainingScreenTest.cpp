/*
 * Checks the screen that leads a new player through the training races, from its introduction to
 * the car at the end. The screen celebrates the races finished since the progress it last showed,
 * so a test first sets the progress, then opens the screen, and chooses by the seconds it plays
 * whether to look during the animation or after it. The results are read from the rows, the card
 * of the next race, the popups and the player's data.
 */
#include "engine/render/Camera.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/music.h"
#include "game/data/sheets/cars/Settings.h"
#include "game/data/sheets/cars/car.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/modes/DTraining.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/ScreenSnapshot.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/training/TrainingScreen.h"
#include "ui/training/TrainingStage.h"

using namespace engine;
using namespace world;
using UI::TrainingScreen, UI::TrainingMissionItem, UI::TrainingCurrentMissionItem;

namespace {

// The helpers keep no state of their own: they read the player's data and the current screen.
// Finish therefore has to come before Open, which shows the progress as it is then.
struct Training : Interface {
  // Completes the given number of training races. The screen celebrates them when it opens.
  static void Finish(int races) {
    Storage::User().TutorialData().SetTutorialProgress(Tutorial::Training, races, {.forceIfLess = true});
  }
  // Works only once the screen has been opened, as the result is used without a check for null.
  static Ref<SceneObject> Screen() { return UIScreenManager::GetScreen(UIScreenType::Training)->object; }
  // Opens the screen, plays on until its animations have ended, and returns the card of the next race.
  Ref<TrainingCurrentMissionItem> Open(double seconds = 6) {
    Go(UIScreenType::Training);
    Play(seconds);
    // Inactive objects are included because the card is still hidden while the celebration runs.
    return Screen()->Get<TrainingCurrentMissionItem>(Scope::Descendants, Inactive::Include);
  }
  // Completes the training, opens the screen, and plays on until the celebration has ended.
  void CompleteTraining() {
    Finish(int(DTraining::Training()->races.size()));
    Open(8);
  }
  // The state of each row: C completed, U unlocked, L locked, - replaced by the card.
  std::string Rows() const {
    // With one of three races done, the result is "C-L": the first row is completed, the second is
    // hidden behind the card, and the third is locked.
    std::string states;
    // Hidden rows have to be included, as they provide the '-'. Rows without a race are skipped,
    // so there is one character for each race.
    for (auto& row : Screen()->All<TrainingMissionItem>(Scope::Descendants, Inactive::Include))
      if (row->RaceData()) states += row->object->IsActive() ? row->object->Get<Animator>()->CurrentState()[0] : '-';
    return states;
  }
};

}  // namespace

TEST_F(Training, PlaysMusicAsTheFirstScreenOfASession) {
  KovraAudio::AudioManager::Initialize();
  Open(.5);
  EXPECT_TRUE(Data_Audio::music().MusicMain()->IsPlaying());
}

TEST_F(Training, ACompletedRaceIsTickedOffAndTheNextOneExpands) {
  TrainingScreen::SetInitialProgress(0);  // the player last saw the screen before the first race
  Finish(1);
  // One second is too short for the animation to end, so the checks below still see the state
  // before the race: the first row unlocked and no card.
  const Ref<TrainingCurrentMissionItem> card = Open(1);
  EXPECT_FALSE(card->object->IsActive());
  EXPECT_EQ(Rows(), "ULL");
  Play(6);
  EXPECT_EQ(Rows(), "C-L");
  EXPECT_EQ(card->RaceData(), DTraining::Training()->races[1]);
  // Hidden rows are left out here, so the first is race 1 and the last is race 3. As y grows
  // upwards, the card has to lie between them.
  const auto rows = Screen()->All<TrainingMissionItem>(Scope::Descendants);
  EXPECT_GT(rows.front()->rect.Position().y, card->rect.Position().y);
  EXPECT_GT(card->rect.Position().y, rows.back()->rect.Position().y);
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Conversation)) << "no finger points at the card";
  EXPECT_EQ(Shown(Screen()),
      "Training | KELL'S CHARGER | Loan car yellow | 1/3 | 1. DANGER ZONE | icon/check green | 3. RIGGED TO BLOW | icon/lock");
}

TEST_F(Training, WithoutANewResultTheCardIsThereAtOnce) {
  TrainingScreen::SetInitialProgress(0);
  Finish(1);
  Open(7);  // celebrates the first race
  const ScreenSnapshot afterAnimation = TakeSnapshot();
  Go(UIScreenType::Home);
  // Half a second is far less than the celebration takes, so a card that is visible by now wasn't
  // animated in.
  EXPECT_TRUE(Open(.5)->object->IsActive());
  EXPECT_EQ(Rows(), "C-L");
  Play(3);
  // An empty text means no difference: the screen looks the same whether it was animated or opened
  // in its final state.
  EXPECT_EQ(afterAnimation.DifferencesFrom(TakeSnapshot()), "");
}

TEST_F(Training, TheSecondVisitReplacesTheStageOfTheFirst) {
  Finish(1);
  Open();
  Go(UIScreenType::Home);
  Open();
  const auto stages = SceneObject::AllInScenes<UI::TrainingBackdropEnvironment>();
  // Has to be an assertion, as the next check accesses the first stage.
  ASSERT_EQ(stages.size(), 1) << "the car's stage is missing, or was loaded twice";
  EXPECT_TRUE(stages[0]->object->Get<Camera>(Scope::Descendants)->target)
      << "the stage is drawn over the screen, not into its picture";
}

TEST_F(Training, ThereIsOneFingerAfterARotation) {
  Finish(1);
  Open();
  SetPortrait(false);
  Play(2);
  const auto fingers = SceneObject::AllInScenes<UI::Popups::ConversationPopup>();
  // Counts just the active popups, so one that was merely hidden by the rotation does no harm.
  EXPECT_EQ(std::ranges::count_if(fingers, [](auto& finger) { return finger->object->IsActive(); }), 1);
}

TEST_F(Training, AfterTheLastRaceThePlayerGetsACar) {
  SignIn();
  CompleteTraining();
  EXPECT_TRUE(Storage::User().TutorialData().IsTutorialCompleted(Tutorial::Training));
  EXPECT_EQ(Shown(Screen()), "Training complete yellow | KELL'S CHARGER | Loan car yellow | 3/3 black | Continue black");
  TapObject("ContinueButton", /*seconds=*/0);  // the dialogue doesn't intercept the touch
  EXPECT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::CarReveal; }));
  // The car lent for the training doesn't count, so this is true only if the player now owns the
  // default car.
  EXPECT_TRUE(Storage::User().GarageData().GetTypeOfCarFromGarage(
      Data_Cars::car().Item(Data_Cars::Settings().Globals()->defaultCar), LoanedCars::Exclude));
}

TEST_F(Training, APlayerWithACarGetsNoSecondOne) {
  SignIn();
  // The car has to be owned before the training ends, as that is when the gift is decided.
  AwaitSuccess([](auto answer) { Storage::User().GarageData().AddCar(Data_Cars::car().civic(), answer); });
  CompleteTraining();
  Screen()->FindDescendant("ContinueButton")->Get<KovraButton>()->onClick();
  EXPECT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Home; }));
  // Just the car added above. A gift would make it two.
  EXPECT_EQ(Storage::User().GarageData().GetNumberOfCarsInGarage(LoanedCars::Exclude), 1);
}

TEST_F(Training, IgnoresPressesBeforeTheIntroductionCanBeRead) {
  UIScreenManager::SwitchScreen(UIScreenType::TrainingIntro);
  // Waits for the transition to end too, so that the first press is ignored by the introduction
  // and not lost to the change of screens.
  ASSERT_TRUE(Await([] { return UIScreenManager::GetScreen(UIScreenType::TrainingIntro) && !UIScreenManager::Transitioning(); }));
  const Ref<KovraButton> button =
      UIScreenManager::GetScreen(UIScreenType::TrainingIntro)->object->Get<KovraButton>(Scope::Descendants);
  const auto hasRaceStarted = [] { return Storage::User().ProgressData().currentRace == DTraining::Training()->races[0]; };
  button->onClick();
  Play(1);
  EXPECT_FALSE(hasRaceStarted());
  // Presses again at each poll until the race starts, so the test doesn't depend on how long
  // presses are ignored.
  EXPECT_TRUE(Await([&] {
    button->onClick();
    return hasRaceStarted();
  }));
}
