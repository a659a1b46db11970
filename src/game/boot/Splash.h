#pragma once
#include "core/MonoSingleton.h"
#include "engine/animation/Tween.h"
#include "engine/core/Routine.h"
#include "engine/interface/Canvas.h"

class DCopy;
class KovraButton;

// The first thing on the screen. It makes the managers that stay for the whole run, loads the game behind itself, shows the
// logo and what must be said, and goes when its time is over and the first screen has asked for it.
class Splash : public MonoSingleton<Splash> {
 public:
  ENUM_IN_CLASS(SplashState, SPLASH_AWAKE, SPLASH_LOGO, SPLASH_LOAD, SPLASH_LEGAL, SPLASH_IMAGE, SPLASH_UNLOADING, SPLASH_ENDED)
  static constexpr float minimumTimeSplashLogo = 2.5f, minimumTimeSplashLoad = 4.75f, waitingTimeBeforeLegalVehicles = 1.5f,
                         waitingTimeBeforeImageShown = 1;  // s

  static engine::Static<SplashState> CurrentState;
  static bool MinimumTimeMet() { return IsInstantiated() && _Instance()->minimumTimeMet; }
  static void MarkAsReadyToClose();  // the first screen is there: the next switch closes it

  engine::Callback<> OnSplashComplete;  // just before it goes

  // Share 0 to 1 of the loading bar; over some seconds, or at once.
  engine::Ref<engine::Tween> UpdateProgress(float ratio, float tweenDuration);
  void SetLegalText(const DCopy& copy);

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
  static engine::Routine CloseSplashScreen();  // until the player has seen enough of it
  engine::Routine UnloadSplash();
  void SetSplashDrawOrder(bool inFront);  // of the interface, or behind it
  void AllowLoad();
  engine::Ref<engine::Canvas> SplashCanvas() const;

  engine::Ref<engine::TextLabel> legalText;
  engine::Ref<engine::SceneObject> splashLogo, splashBackground;  // the maker's, and what lies behind it
  engine::Ref<engine::RawImage> titleLogo;
  engine::Ref<engine::RectTransform> progressContainer, progressBar, playYourWayContainer;
  engine::Ref<engine::CanvasGroup> canvasGroup;
  engine::Ref<KovraButton> gotItButton;
  engine::Ref<engine::Tween> tween;  // of the bar
  bool minimumTimeMet = false;
  double timeWhenLoadImageShown = 0;  // s of real time; 0: not yet
};
