#pragma once
#include <optional>
#include <vector>
#include "engine/animation/Sequence.h"
#include "game/data/cars/DCar.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/results/CarCard.h"

class CarUpgradeProgressBar;
class UserCarData;

// The garage's upgrade button, which opens the purchase of a car's next level. Shows the car's card, its level, and how many cards
// the player has collected.
class CarUpgradeButton : public KovraButton {
 public:
  void Bind(engine::Shared<UserCarData> userCarData);
  engine::Ref<CarUpgradeProgressBar> ProgressBar() const { return m_ProgressBar; }
  void RefreshCardThumbnails();             // renders the card again; has to be called when the car's look has changed
  void PlayLevelUpAnimation(int newLevel);  // newLevel: from 0
  void StopLevelUpAnimation();              // also shows the present level

  void AtDisable() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void UpdateCardThumbnails();  // shows the car's card, which may have been rendered before
  void ShowLevel(int level);    // from 0; players count from 1
  void ResetTextPosition();     // moves the level's text back to its usual position

  // ---- set by the template
  engine::Ref<CarUpgradeProgressBar> m_ProgressBar;
  engine::Ref<engine::TextLabel> m_LevelText;
  std::vector<engine::Ref<engine::RawImage>> m_CardImages;

  engine::Shared<UserCarData> mUserCarData;
  UI::CarCard mCard;  // fills m_CardImages
  engine::Ref<engine::Sequence> mLevelUpSequence;
  std::optional<engine::Vector2> usualTextPosition;  // only set while the animation moves the level's text
};
