#pragma once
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
  ENUM_IN_CLASS(SplashState, SPLASH_AWAKE, SPLASH_LOGO, SPLASH_LOAD, SPLASH_LEGAL, SPLASH_IMAGE, SPLASH_UNLOADING, SPLASH_ENDED)
  // Minimum times in s, in this order. Some names tell what follows.
  static constexpr float minimumTimeSplashLogo = 2.5f;           // shows the studio's logo
  static constexpr float waitingTimeBeforeLegalVehicles = 1.5f;  // shows the general legal text
  static constexpr float waitingTimeBeforeImageShown = 1;        // shows the legal text about vehicles
  // Time in s from the last text until the loading bar is full. The splash doesn't wait for it if the first screen is ready sooner.
  static constexpr float minimumTimeSplashLoad = 4.75f;

  static engine::Static<SplashState> CurrentState;
  // True when all texts have been shown for their minimum times.
  static bool MinimumTimeMet() { return IsInstantiated() && _Instance()->timeWhenLoadImageShown > 0; }
  static void MarkAsReadyToClose();  // called by the first screen; the next change of screens closes the splash

  engine::Callback<> OnSplashComplete;  // called just before the splash closes; not used by the game yet

  void AtFirstFrame() override { StartRoutine(SetupSplash()); }
  void AfterFrame() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnAwake() override;
  void OnDestroyed() override;

 private:
  static void InitializePersistentSingletons();
  engine::Routine SetupSplash();
  engine::Routine ShowOrientationNotice();
  engine::Routine LoadLogoResource();
  engine::Routine LoadGame();
  void UpdateProgress(float ratio, float tweenDuration);  // moves the loading bar to a ratio from 0 to 1, in tweenDuration seconds
  void SetLegalText(const DCopy& copy);
  static engine::Routine CloseSplashScreen();  // starts UnloadSplash, and holds the next screen back for the minimum time
  engine::Routine UnloadSplash();
  void SetSplashDrawOrder(bool inFront);  // shows the splash in front of the interface or behind it
  void AllowLoad();  // stores that the player has read the orientation notice, which the next start then leaves out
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
  engine::Ref<engine::Tween> tween;   // animation of the progress bar
  double timeWhenLoadImageShown = 0;  // real time in s when all texts had been shown; 0: not yet
};
