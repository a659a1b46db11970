#pragma once
#include <optional>
#include "core/MonoSingleton.h"
#include "engine/animation/Tween.h"
#include "engine/core/Routine.h"
#include "engine/interface/Canvas.h"

class DCopy;
class KovraButton;

// The splash screen. Creates the managers that persist for the whole run, loads the game in the background, and shows the logo and
// legal texts. Closes after a minimum time, once the first screen is ready.
class Splash : public MonoSingleton<Splash> {
 public:
  // The stages, in this order. SPLASH_LOAD isn't used, since loading runs during the others.
  ENUM_IN_CLASS(SplashState, SPLASH_AWAKE, SPLASH_LOGO, SPLASH_LOAD, SPLASH_LEGAL, SPLASH_IMAGE, SPLASH_UNLOADING, SPLASH_ENDED)
  static engine::Static<SplashState> CurrentState;

  // How long the logo and each text are shown at least, in s. Two names tell what comes afterwards.
  static constexpr float minimumTimeSplashLogo = 2.5f;           // the studio's logo
  static constexpr float waitingTimeBeforeLegalVehicles = 1.5f;  // the general legal text
  static constexpr float waitingTimeBeforeImageShown = 1;        // the legal text about vehicles
  // Time in s from the last text until the loading bar is full. The splash closes sooner if the first screen is ready.
  static constexpr float minimumTimeSplashLoad = 4.75f;

  // True when all texts have been shown for their minimum times.
  static bool MinimumTimeMet() { return IsInstantiated() && _Instance()->timeWhenLoadImageShown; }
  static void MarkAsReadyToClose();  // called by the first screen; the next change of screens closes the splash

  engine::Callback<> OnSplashComplete;  // called just before the splash closes; not used by the game yet

  void AtFirstFrame() override { StartRoutine(SetupSplash()); }
  void AfterFrame() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnAwake() override;
  void OnDestroyed() override;

 private:
  static void InitializePersistentSingletons();  // creates the managers that exist during the whole run
  engine::Routine SetupSplash();
  engine::Routine ShowOrientationNotice();
  engine::Routine LoadLogoResource();  // loads the game's title in the player's language
  engine::Routine LoadGame();
  void UpdateProgress(float ratio, float tweenDuration);  // moves the loading bar to a ratio from 0 to 1, in tweenDuration seconds
  void SetLegalText(const DCopy& copy);
  // Starts UnloadSplash, and returns when all texts have been shown long enough. The first screen waits for it.
  static engine::Routine CloseSplashScreen();
  engine::Routine UnloadSplash();
  void SetSplashDrawOrder(bool inFront);  // shows the splash in front of the interface or behind it
  void AllowLoad();  // called when the player has read the orientation notice: continues, and never shows the notice again
  engine::Ref<engine::Canvas> SplashCanvas() const;

  engine::Ref<engine::TextLabel> legalText;
  engine::Ref<engine::SceneObject> splashLogo;  // the studio's logo
  engine::Ref<engine::SceneObject> splashBackground;
  engine::Ref<engine::RawImage> titleLogo;
  engine::Ref<engine::RectTransform> progressContainer;
  engine::Ref<engine::RectTransform> progressBar;
  engine::Ref<engine::RectTransform> playYourWayContainer;  // the notice about landscape and portrait
  engine::Ref<KovraButton> gotItButton;                     // closes this notice
  engine::Ref<engine::CanvasGroup> canvasGroup;
  engine::Ref<engine::Tween> tween;              // animation of the progress bar
  std::optional<double> timeWhenLoadImageShown;  // real time in s when all texts had been shown for their minimum times
};
