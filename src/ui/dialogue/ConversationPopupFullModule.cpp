#include "ui/dialogue/ConversationPopupFullModule.h"
#include <climits>
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "toolkit/framework/AnimationHelper.h"
#include "toolkit/framework/UIExtension.h"

using namespace engine;

namespace UI::Popups {

REGISTER(ConversationPopupFullModule);

void ConversationPopupFullModule::Declare(Declaration& d) {
  ConversationPopupBaseModule::Declare(d);
  FIELD(backgroundTop);
  FIELD(backgroundBottom);
  FIELD(lensFlare);
  FIELD(infoGroup);
  FIELD(nextButton);
  FIELD(skipButton);
  CALL(OnSkipClick);
}

void ConversationPopupFullModule::Initialize() {
  ConversationPopupBaseModule::Initialize();
  SetBackground();
}

// ---- entrance. Distances are in units, durations in s.

void ConversationPopupFullModule::AnimateIn() {
  constexpr float shutterDuration = .6f;
  Data_Audio::sounds().UIMissionBrief()->Play();
  // The two halves of the background open like shutters.
  for (auto& [shutter, direction] : {std::pair(backgroundTop, 1.f), {backgroundBottom, -1.f}})
    Tween::AnchorMoveY(shutter, direction * shutter->Height(), shutterDuration)->SetEase(Ease::InOutCubic)->SetUnscaled();
  AnimateTitle();
  AnimateSpeaker();
  TypeText();
}

// For further lines, when the scene is already open.
void ConversationPopupFullModule::AnimateIn_Short() {
  if (character != previousCharacter) AnimateSpeaker();
  TypeText();
}

// Unfolds the title while a lens flare sweeps over it.
void ConversationPopupFullModule::AnimateTitle() {
  constexpr float titleDistance = 350, titleDuration = .4f;
  constexpr float flareDistance = 950, flareDuration = .9f;  // distance from the middle of the screen to each side
  constexpr float flareFadeDuration = .3f;
  const Ref<engine::RectTransform> title = &titleText->rect;
  Tween::AnchorMoveX(title, title->AnchoredPosition().x - titleDistance, titleDuration)->From()->SetUnscaled();
  Tween::Scale(title, Vector3(1, 0, 1), titleDuration)->SetEase(Ease::OutCubic)->From()->SetUnscaled();
  UIExtension::SetX(lensFlare, flareDistance);
  lensFlare->SetAlpha(0);
  Tween::Fade(lensFlare, 1, flareFadeDuration)->SetUnscaled();
  Tween::AnchorMoveX(&lensFlare->rect, -flareDistance, flareDuration)->SetUnscaled()->OnComplete(To(this, [this] {
    UIExtension::Hide(lensFlare);
  }));
}
void ConversationPopupFullModule::AnimateSpeaker() {
  constexpr float distance = 450, duration = .45f;
  constexpr float infoDelay = .2f, infoDuration = .25f;
  const Ref<engine::RectTransform> portrait = &characterImage->rect;
  Tween::CompleteAndKillAll(portrait);
  Tween::AnchorMoveX(portrait, portrait->AnchoredPosition().x + distance, duration)->SetEase(Ease::OutCubic)->From()->SetUnscaled();
  infoGroup->SetAlpha(0);
  Tween::Fade(infoGroup, 1, infoDuration)->SetDelay(infoDelay)->SetUnscaled();
}

// ---- text

void ConversationPopupFullModule::TypeText() {
  StopReveal();
  UIExtension::Show(skipButton);
  UIExtension::Hide(nextButton);
  Data_Audio::sounds().UIMissionText()->Play();
  typeTween = AnimationHelper::RevealText(bodyText, To<&ConversationPopupFullModule::OnRevealEnd>(this), /*delay=*/.3f);
}
void ConversationPopupFullModule::OnSkipClick() {
  StopReveal();  // shows the whole text
  OnRevealEnd();
}
void ConversationPopupFullModule::OnRevealEnd() {
  Data_Audio::sounds().UIMissionText()->Stop();
  UIExtension::Hide(skipButton);
  UIExtension::Show(nextButton);
  constexpr float slideDistance = 30, duration = .3f;
  const Ref<engine::RectTransform> buttonRect = &nextButton->rect;
  Tween::CompleteAndKillAll(buttonRect);
  Tween::AnchorMoveX(buttonRect, buttonRect->AnchoredPosition().x - slideDistance, duration)
      ->SetEase(Ease::OutCubic)
      ->From()
      ->SetUnscaled();
  const auto group = nextButton->object->Get<engine::CanvasGroup>();
  group->SetAlpha(0);
  Tween::Fade(group, 1, duration)->SetUnscaled();
}
void ConversationPopupFullModule::StopReveal() {
  if (!typeTween) return;
  Kill(std::exchange(typeTween, nullptr));
  if (bodyText) bodyText->SetVisibleCount(/*characters=*/INT_MAX);
  Data_Audio::sounds().UIMissionText()->Stop();
}

}  // namespace UI::Popups
