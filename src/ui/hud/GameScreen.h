#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include "engine/core/Pointers.h"
#include "game/race/session/GameEvents.h"
#include "toolkit/framework/UIPopupBase.h"
#include "toolkit/framework/UIScreenBase.h"

class DRace;
class DServerCall;

namespace UI {

class GameHUDModule;
class PauseScreenModule;

// The screen of a running race: the HUD, and the pause menu above it. When the race ends, it reports the result, waits until the
// finish has been seen, and opens the results screen. Closing this screen unloads the race, unless the results follow.
class GameScreen : public UIScreenBase {
 public:
  GameScreen() { screenType = UIScreenType::Game; }
  void HidePauseMenu();  // also resumes the race
  void ReturnToMenu();   // asks for confirmation, then leaves the race
  void RestartRace();    // asks for confirmation; if the event's round is over, says so and ends the race

  void HandleBackButton() override;
  bool TakesKeys() const override;
  std::string ActivePart() const override;  // open page of the pause menu
  engine::Routine OnScreenOpen() override;
  engine::Routine OnScreenClose() override;
  void AtCreation() override;
  void AtDestruction() override;
  void AtQuit() override { mQuitting = true; }
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  engine::Ref<GameHUDModule> Hud() const { return HUDModule; }

 private:
  void EngineHUDTrigger(const EngineHUDEvent& event);
  void OnEngineStateChanged(const EngineStateEvent& event);
  void RevealRace(ENGINESTATE state);
  void OnRaceLoaded(engine::Row<DRace>);
  void OnRaceUnloaded(engine::Row<DRace>) { mRaceLoaded = false; }
  void InitialiseHUD();
  void CheckGracePeriod();  // ends a race that still runs some time after the end of its round
  void ShowPauseMenu();
  void LeaveRace();

  // ---- end of the race, in this order
  engine::Routine RaceEnd();  // reports the result to the server
  void OnSetRaceFinishedReturned(engine::Row<DServerCall>, int);
  engine::Routine ShowResults(float delay);  // s of real time
  void PlayRaceEndSequence();                // plays a cut-scene behind the results
  void RewardVersusWin();

  void OnConfirmQuitRace(engine::Ref<UIPopupBase> popup);
  void OnConfirmRestartRace(engine::Ref<UIPopupBase> popup);
  void OnClosedRoundEndedPopup(engine::Ref<UIPopupBase>) { EndRaceAsLost(); }
  void EndRaceAsLost();  // since the player has quit, or the round is over

  engine::Ref<GameHUDModule> HUDModule;
  engine::Ref<PauseScreenModule> pauseModule;
  engine::Ref<engine::CanvasGroup> bg;            // covers the scene while the race is set up
  engine::Ref<engine::CanvasGroup> loadingImage;  // child of bg
  bool mFadeFakeLoadingScreen = true;             // set by the template: bg fades out when the race begins

  // ---- state
  bool mRaceLoaded = false;
  bool mOpen = false;
  bool mQuitting = false;  // the game is closing
  // The popups' index among the screen's layers before the pause menu moved them behind the screens; empty if it didn't
  std::optional<int> popupContainerSiblingIndexPrePause;
  int64_t challengePersonalBest = 0;  // the player's best result before this race
  int64_t lastResumeFrame = 0;        // frame in which the race last started or resumed
};

}  // namespace UI
