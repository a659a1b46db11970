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

void ConversationPopupFullModule::AnimateIn() {
  Data_Audio::sounds().UIMissionBrief()->Play();
  for (auto& [shutter, direction] : {std::pair(backgroundTop, 1.f), {backgroundBottom, -1.f}})
    Tween::AnchorMoveY(shutter, direction * shutter->Height(), .6f)->SetEase(Ease::InOutCubic)->SetUnscaled();
  AnimateTitle();
  AnimateSpeaker();
  Type();
}
void ConversationPopupFullModule::AnimateIn_Short() {
  if (character != previousCharacter) AnimateSpeaker();
  Type();
}

// Unfolds the title while a lens flare sweeps over it.
void ConversationPopupFullModule::AnimateTitle() {
  const Ref<engine::RectTransform> title = &titleText->rect;
  Tween::AnchorMoveX(title, title->AnchoredPosition().x - 350, .4f)->From()->SetUnscaled();
  Tween::Scale(title, Vector3(1, 0, 1), .4f)->SetEase(Ease::OutCubic)->From()->SetUnscaled();
  UIExtension::SetX(lensFlare, 950);
  lensFlare->SetAlpha(0);
  Tween::Fade(lensFlare, 1, .3f)->SetUnscaled();
  Tween::AnchorMoveX(&lensFlare->rect, -950, .9f)->SetUnscaled()->OnComplete(To(this, [this] { UIExtension::Hide(lensFlare); }));
}
void ConversationPopupFullModule::AnimateSpeaker() {
  const Ref<engine::RectTransform> portrait = &characterImage->rect;
  Tween::CompleteAndKillAll(portrait);
  Tween::AnchorMoveX(portrait, portrait->AnchoredPosition().x + 450, .45f)->SetEase(Ease::OutCubic)->From()->SetUnscaled();
  infoGroup->SetAlpha(0);
  Tween::Fade(infoGroup, 1, .25f)->SetDelay(.2f)->SetUnscaled();
}

// ---- text

void ConversationPopupFullModule::Type() {
  StopReveal();
  SetBackground();
  UIExtension::Show(skipButton);
  UIExtension::Hide(nextButton);
  Data_Audio::sounds().UIMissionText()->Play();
  typeTween = AnimationHelper::RevealText(bodyText, To<&ConversationPopupFullModule::OnRevealEnd>(this), /*delay=*/.3f);
}
void ConversationPopupFullModule::OnSkipClick() {
  StopReveal();
  OnRevealEnd();
}
void ConversationPopupFullModule::OnRevealEnd() {
  Data_Audio::sounds().UIMissionText()->Stop();
  UIExtension::Hide(skipButton);
  UIExtension::Show(nextButton);
  const Ref<engine::RectTransform> buttonRect = &nextButton->rect;
  Tween::CompleteAndKillAll(buttonRect);
  Tween::AnchorMoveX(buttonRect, buttonRect->AnchoredPosition().x - 30, .3f)->SetEase(Ease::OutCubic)->From()->SetUnscaled();
  const auto group = nextButton->object->Get<engine::CanvasGroup>();
  group->SetAlpha(0);
  Tween::Fade(group, 1, .3f)->SetUnscaled();
}
void ConversationPopupFullModule::StopReveal() {
  if (!typeTween) return;
  Kill(std::exchange(typeTween, nullptr));
  if (bodyText) bodyText->SetVisible(INT_MAX);
  Data_Audio::sounds().UIMissionText()->Stop();
}

}  // namespace UI::Popups
