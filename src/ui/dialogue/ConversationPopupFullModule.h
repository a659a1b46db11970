#pragma once
#include "engine/animation/Tween.h"
#include "ui/dialogue/ConversationPopupBaseModule.h"

namespace UI::Popups {

// A full-screen story scene: the background opens, the speaker enters, and the text is typed. A press shows the whole text at once,
// the next one continues.
class ConversationPopupFullModule : public ConversationPopupBaseModule {
 public:
  void OnSkipClick();
  void AnimateIn() override;
  void AnimateIn_Short() override;
  void AnimateOut(engine::Callback<> onAnimated) override {
    onAnimated();
    StopReveal();
  }
  void AtDestruction() override {
    StopReveal();
    ConversationPopupBaseModule::AtDestruction();
  }
  void Declare(engine::Declaration& d) override;

 protected:
  void Initialize() override;

 private:
  void AnimateTitle();
  void AnimateSpeaker();
  void TypeText();
  void OnRevealEnd();
  void StopReveal();  // shows the whole text

  engine::Ref<engine::RectTransform> backgroundTop;     // upper shutter
  engine::Ref<engine::RectTransform> backgroundBottom;  // lower shutter
  engine::Ref<engine::Image> lensFlare;
  engine::Ref<engine::CanvasGroup> infoGroup;
  engine::Ref<KovraButton> nextButton;
  engine::Ref<KovraButton> skipButton;
  engine::Ref<engine::Tween> typeTween;
};

}  // namespace UI::Popups
