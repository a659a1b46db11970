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
  void Show(int points);  // sets the number without an animation, and stops a running one; the owner sets the bar
  void PlayChange(int startPoints, int endPoints, engine::Callback<> onDone);
  bool IsPlaying() const { return isPlaying; }
  void Stop();  // stops the animation where it is; onDone isn't called

  void EachFrame() override;
  void AtDisable() override { Stop(); }
  void Declare(engine::Declaration& d) override;

 private:
  void CountPoints(float delay);  // the number counts from startPoints to endPoints

  // ---- won points
  void PlayGain();
  void ShowerCoins();
  void OnPointsReachedBar(CurrencyShowerController::CoinData coin);

  // ---- lost points
  void PlayLoss();
  void RaiseLostPoints(float delay);
  void DrainBar();

  // ---- the end
  void Skip();    // shows the new points at once
  void Finish();  // unlocks the input and calls onDone

  engine::Ref<engine::TextLabel> pointsLabel;
  engine::Ref<engine::TextLabel> pointsLostLabel;
  engine::Ref<engine::RectTransform> respectIcon;  // beside the number; the coins fly to it
  engine::Ref<ProgressBar> respectProgress;

  // ---- the change that was animated last
  int startPoints = 0;
  int endPoints = 0;
  engine::Callback<> onDone;
  bool isPlaying = false;
  std::vector<engine::Ref<engine::Tween>> tweens;
  std::optional<UIInputLockScope> inputLock;         // while coins fly
  engine::Ref<CurrencyShowerController> coinShower;  // the flying coins, which belong to the header; null until they start
};
