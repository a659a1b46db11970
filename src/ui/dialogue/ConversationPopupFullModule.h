#pragma once
#include "engine/animation/Tween.h"
#include "ui/dialogue/ConversationPopupBaseModule.h"

namespace UI::Popups {

// A scene of the story over the whole screen: its place opens, the speaker comes in, and the words are typed. A press shows them
// at once, the next one goes on.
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

 private:
  void EnterTitle();
  void EnterSpeaker();
  void Type();
  void OnRevealEnd();
  void StopReveal();  // all of it is read at once

  engine::Ref<engine::RectTransform> backgroundTop, backgroundBottom;  // shutters
  engine::Ref<engine::Image> lensFlare;
  engine::Ref<engine::CanvasGroup> infoGroup;
  engine::Ref<KovraButton> nextButton, skipButton;
  engine::Ref<engine::Tween> typing;
};

}  // namespace UI::Popups
