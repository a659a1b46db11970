#pragma once
#include "engine/interface/Fields.h"
#include "ui/hud/ThumbPulse.h"

namespace UI {

// Two thumbs that show where to tap for steering. They fade out while the player touches the screen. Keyboard players see two keys
// instead.
class HUDTutorialTapSteer : public engine::Component {
 public:
  void Initialize();  // shows both thumbs, still without their pulse; the object has to be active
  void StartPulse();
  void StopPulse();
  void AnimateAsReminder();  // shows the thumbs for a moment, whatever the player does; then calls End
  void End();                // fades out, then deactivates the object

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
  void UpdateSprite(Thumb& thumb);
  void OnTouchStart(Thumb& thumb);
  void OnTouchEnd(Thumb& thumb);
  void Remind(Thumb& thumb, bool isMirrored);  // the right thumb shows the mirrored picture of the left thumb
  bool mTouchActive = false;                   // the player steers by touch
  bool mActive = false;                        // the thumbs react to touches; false during the reminder
  Thumb left{.key = "key/left"};
  Thumb right{.key = "key/right"};
  engine::Ref<engine::Tween> mReminderEnd;
  engine::SpriteName m_ThumbActiveSprite = "control/thumb-down";
  engine::SpriteName m_ThumbInactiveSprite = "control/thumb";
};

}  // namespace UI
