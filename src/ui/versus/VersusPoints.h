#pragma once
#include <optional>
#include <vector>
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/results/CurrencyShowerController.h"

class ProgressBar;

// The player's versus points, called respect in the game, with a progress bar. Animates the change after a race: won points fly
// into the bar as coins; lost points rise from the number and fade while the bar drains. Buttons can't be pressed while coins fly,
// but any touch or key skips the animation.
class VersusPoints : public engine::RectPart {
 public:
  void Show(int points);  // without an animation; stops a running one
  void PlayChange(int startPoints, int endPoints, engine::Callback<> onDone);
  bool IsPlaying() const { return isPlaying; }
  void Stop();  // ends the animation without calling the callback
  void EachFrame() override;
  void AtDisable() override { Stop(); }
  void Declare(engine::Declaration& d) override;

 private:
  // Returns an animation that counts the displayed points from startPoints to endPoints; the caller adds it to tweens.
  engine::Ref<engine::Tween> CountPoints(float delay);
  void PlayGain();
  void ShowerCoins();
  void PlayLoss();
  void OnPointsReachedBar(CurrencyShowerController::CoinData coin);
  void Skip();  // shows the new points at once
  void End();   // ends the animation and calls the callback

  engine::Ref<engine::TextLabel> pointsLabel;
  engine::Ref<engine::TextLabel> pointsLostLabel;
  engine::Ref<engine::RectTransform> respectIcon;
  engine::Ref<ProgressBar> respectProgress;
  int startPoints = 0;
  int endPoints = 0;
  bool isPlaying = false;
  std::optional<UIInputLockScope> inputLock;         // while coins fly
  engine::Ref<CurrencyShowerController> coinShower;  // belongs to the header at the top of the screen
  engine::Callback<> onDone;
  std::vector<engine::Ref<engine::Tween>> tweens;
};
