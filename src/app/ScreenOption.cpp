// ./play --screen Home: starts the game as usual, without waiting for the player, and opens this screen.
#include "app/ScreenSamples.h"
#include "engine/core/Core.h"
#include "engine/core/Option.h"
#include "engine/core/Program.h"
#include "engine/storage/Resources.h"
#include "game/boot/Automation.h"
#include "game/boot/Splash.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/session/GameEngine.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

// Returns true for screens that players can only reach after the tutorials.
static bool NeedsCompletedTutorials(UIScreenType screen) {
  using enum UIScreenType;
  return screen == Home || screen == Game || screen == GameEnd || screen == Rewards || screen == CarReveal;
}
static bool NeedsPlayer(UIScreenType screen) {
  using enum UIScreenType;
  return screen == TrainingIntro || screen == Training || NeedsCompletedTutorials(screen);
}

namespace {
// Waits until the game has started, prepares what a screen needs, and opens it.
class ScreenNavigator : public Component {
 public:
  Routine GoTo(UIScreenType target) {
    while (UIScreenManager::CurrentScreen() == UIScreenType::None || UIScreenManager::Transitioning() || Splash::IsInstantiated())
      co_await NextFrame();

    // Without a window, the computer drives, so that the screens after a race can be reached.
    if (Program::isHeadless) co_await LetComputerDrive();
    if (NeedsPlayer(target) && !Storage::User().IsLoggedIn()) co_await CreateAccount();
    if (NeedsCompletedTutorials(target)) {
      Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
      Automation::CheckCommandLineForTutorial();  // --tutorial puts the player at the start of a tutorial
    }
    Open(target);
  }

 private:
  static Routine LetComputerDrive() {
    const auto race = Resources::LoadAsync<GameEngine>("GameEngine");
    while (!race->IsDone()) co_await NextFrame();
    race->Result()->useAIPlayer = true;  // the loaded object is the template from which each race is copied
  }

  Routine CreateAccount() {
    isLoggingIn = true;
    Storage::User().LoginGuest(
        To(this, [this](Row<DServerCall>, int) { isLoggingIn = false; }), {.age = 30, .didConsentToGDPR = true});
    while (isLoggingIn) co_await NextFrame();
  }

  static void Open(UIScreenType target) {
    if (target == UIScreenType::Game) target = UIScreenType::Home;  // the race screen needs a race; players start it on Home
    const bool isOpened = OpenWithSampleData(target);
    if (!isOpened) UIScreenManager::SwitchScreen(target, {.forceIfTransitioning = true});
  }

  bool isLoggingIn = false;
};
}  // namespace

static std::string ScreenNames() {
  std::string names;
  for (int screen = 0; screen < int(UIScreenType::COUNT); ++screen)
    names += " " + std::string(EnumNames<UIScreenType>::Of(UIScreenType(screen)));
  return names;
}

static const Option screen(
    "screen", "NAME", "starts the game on a screen, such as AgeGate or Home",
    [](const std::string& name) {
      const auto target = EnumNames<UIScreenType>::Find(name);
      if (!target) throw std::invalid_argument("unknown screen: " + name + "; these exist:" + ScreenNames());
      Storage::User().TutorialData().AknowledgeLandscape();  // otherwise a notice about landscape would cover the screen
      Scenes::Load("Splash");
      Ref<ScreenNavigator> navigator = SceneObject::Create("ScreenNavigator")->Add<ScreenNavigator>();
      navigator->object->KeepAcrossScenes();
      navigator->StartRoutine(navigator->GoTo(*target));
    },
    Option::Mode);
