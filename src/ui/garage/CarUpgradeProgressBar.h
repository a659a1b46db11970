#pragma once
#include "engine/animation/Sequence.h"
#include "engine/core/Pointers.h"
#include "engine/interface/Graphics.h"

class UserCarData;

// Shows how many of the cards required for a car's next level the player has. After an upgrade the bar drains, then fills towards
// the following level.
class CarUpgradeProgressBar : public engine::Component {
 public:
  void Bind(engine::Shared<UserCarData> userCarData);  // null hides the bar
  void UpdateView();                                   // shows the current cards, and ends a running animation
  // Has to be called after an upgrade. callback: called at the end, unless the animation is stopped
  void PlayLevelUpAnimation(engine::Callback<> callback);
  void StopLevelUpAnimation();

  void AtCreation() override;
  void AtDestruction() override { Kill(levelUpSequence); }
  void Declare(engine::Declaration& d) override;

 private:
  struct Cards {
    int owned = 0;
    int required = 0;
    float Fraction() const { return required > 0 ? engine::Clamp01(float(owned) / float(required)) : 1; }
  };
  Cards CurrentCards() const;
  void Show(Cards newCards);
  void SetFill(float fraction) { m_ProgressFill->SetAnchorMax({fraction, 1}); }
  void SetLabel(Cards cards);
  void Refill(engine::Callback<> callback);  // the second half of the animation

  // ---- set by the template
  engine::Ref<engine::TextLabel> m_Label;
  engine::Ref<engine::RectTransform> m_ProgressFill;
  engine::Ref<engine::SceneObject> m_ProgressFullOverlay;
  engine::Ref<engine::CanvasGroup> flare;
  engine::Ref<engine::SceneObject> particles;

  engine::Shared<UserCarData> mUserCarData;
  Cards shownCards;
  engine::Ref<engine::Sequence> levelUpSequence;
};
