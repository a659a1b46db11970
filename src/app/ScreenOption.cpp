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

static std::string ScreenNames() {
  std::string names;
  for (auto& screen : EnumNames<UIScreenType>::All()) {
    const bool isScreen = screen.value >= 0 && screen.value < int(UIScreenType::COUNT);  // not None or COUNT
    if (isScreen) names += " " + std::string(screen.name);
  }
  return names;
}

namespace {
struct ScreenNavigator : Component {
  bool isLoggingIn = false;

  Routine CreateAccount() {
    isLoggingIn = true;
    Storage::User().LoginGuest(
        To(this, [this](Row<DServerCall>, int) { isLoggingIn = false; }), {.age = 30, .didConsentToGDPR = true});
    while (isLoggingIn) co_await NextFrame();
  }

  Routine GoTo(UIScreenType target) {
    while (UIScreenManager::CurrentScreen() == UIScreenType::None || UIScreenManager::Transitioning() || Splash::IsInstantiated())
      co_await NextFrame();
    // Without a window, the computer drives, so that the screens after a race can be reached.
    if (Program::isHeadless) {
      const auto race = Resources::LoadAsync<GameEngine>("GameEngine");
      while (!race->IsDone()) co_await NextFrame();
      race->Result()->useAIPlayer = true;  // the loaded object is the template from which each race is copied
    }
    // Some screens need a player, and the main screens a player who has completed the tutorials.
    constexpr UIScreenType tutorialScreens[] = {UIScreenType::TrainingIntro, UIScreenType::Training};
    constexpr UIScreenType mainScreens[] = {
        UIScreenType::Home, UIScreenType::Game, UIScreenType::GameEnd, UIScreenType::Rewards, UIScreenType::CarReveal};
    const bool isMainScreen = std::ranges::count(mainScreens, target);
    const bool needsPlayer = isMainScreen || std::ranges::count(tutorialScreens, target);
    if (needsPlayer && !Storage::User().IsLoggedIn()) {
      Routine create = CreateAccount();
      co_await create;
    }
    if (isMainScreen) {
      Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
      Automation::CheckCommandLineForTutorial();  // --tutorial puts the player at the start of a tutorial
    }
    const bool isOpened = OpenWithSampleData(target);
    if (!isOpened) UIScreenManager::SwitchScreen(target, {.forceIfTransitioning = true});
  }
};
}  // namespace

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
