#pragma once
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"
#include "ui/results/CurrencyShowerController.h"

class ProgressBar;

// The player's versus points with their bar, and the play of what a race has changed: coins that fly into the bar, or points that
// rise from the number and fade while the bar drains. While coins fly nothing can be pressed; a touch or a key ends it at once.
class VersusPoints : public engine::RectPart {
 public:
  void Show(int points);
  void PlayChange(int from, int to, engine::Callback<> done);
  bool IsPlaying() const { return isPlaying; }
  void Stop();  // gives the input back; nobody is told
  void EachFrame() override;
  void AtDisable() override { Stop(); }
  void Declare(engine::Declaration& d) override;

 private:
  void PlayGain();
  void PlayLoss();
  void OnPointsReachedBar(CurrencyShowerController::CoinData coin);
  void End();
  void HoldInput(bool to);

  engine::Ref<engine::TextLabel> pointsLabel, pointsLostLabel;
  engine::Ref<engine::RectTransform> respectIcon;
  engine::Ref<ProgressBar> respectProgress;
  int from = 0, to = 0;
  bool isPlaying = false, holdsInput = false;
  engine::Ref<CurrencyShowerController> coins;  // on their way
  engine::Callback<> done;
  std::vector<engine::Ref<engine::Tween>> tweens;
};
