#pragma once
#include "engine/interface/Fields.h"
#include "ui/hud/ThumbPulse.h"

namespace UI {

// Two thumbs, left and right: tap there to steer. They go while the player does so. Whoever plays with keys sees two keys.
class HUDTutorialTapSteer : public engine::Component {
 public:
  void Initialize();  // on an object that is switched on
  void StartPulse();
  void StopPulse();
  void AnimateAsReminder();  // for a moment, whatever the player does
  void End();                // fades, and switches its object off

  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  struct Thumb {
    engine::Ref<engine::Image> image;
    engine::Ref<engine::Graphic> ring;
    ThumbPulse pulse;
    engine::SpriteName key;
    engine::Ref<engine::Tween> Fade(float alpha, float duration);
  };
  bool IsTouched() const;
  void ShowPicture(Thumb& thumb, bool isPressed);
  void OnTouchStart(Thumb& thumb);
  void OnTouchEnd(Thumb& thumb);
  void Remind(Thumb& thumb, float side);
  bool mTouchActive = false, mActive = false;
  Thumb left{.key = "key/left"}, right{.key = "key/right"};
  engine::Ref<engine::Tween> mReminderEnd;
  engine::SpriteName m_ThumbActiveSprite = "control/thumb-down", m_ThumbInactiveSprite = "control/thumb";
};

}  // namespace UI
