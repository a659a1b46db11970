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
  FIELD(infoGroup);
  FIELD(nextButton);
  FIELD(skipButton);
  CALL(OnSkipClick);
}

void ConversationPopupFullModule::AnimateIn() {
  Data_Audio::sounds().UIMissionBrief()->Play();
  for (auto& [shutter, way] : {std::pair(backgroundTop, 1.f), {backgroundBottom, -1.f}})
    Tween::AnchorMoveY(shutter, way * shutter->Height(), .6f)->SetEase(Ease::InOutCubic)->SetUnscaled();
  const Ref<engine::RectTransform> title = &titleText->rect;
  Tween::AnchorMoveX(title, title->AnchoredPosition().x - 350, .4f)->From()->SetUnscaled();
  EnterSpeaker();
  Type();
}
void ConversationPopupFullModule::AnimateIn_Short() {
  if (character != previousCharacter) EnterSpeaker();
  Type();
}

void ConversationPopupFullModule::EnterSpeaker() {
  const Ref<engine::RectTransform> portrait = &characterImage->rect;
  Tween::KillAll(portrait, true);
  Tween::AnchorMoveX(portrait, portrait->AnchoredPosition().x + 450, .45f)->SetEase(Ease::OutCubic)->From()->SetUnscaled();
  infoGroup->SetAlpha(0);
  Tween::Fade(infoGroup, 1, .25f)->SetDelay(.2f)->SetUnscaled();
}

// ---- the words

void ConversationPopupFullModule::Type() {
  StopReveal();
  SetBackground();
  UIExtension::Show(skipButton);
  UIExtension::Hide(nextButton);
  Data_Audio::sounds().UIMissionText()->Play();
  typing = AnimationHelper::RevealText(bodyText, To<&ConversationPopupFullModule::OnRevealEnd>(this), .3f);
}
void ConversationPopupFullModule::OnSkipClick() {
  StopReveal();
  OnRevealEnd();
}
void ConversationPopupFullModule::OnRevealEnd() {
  Data_Audio::sounds().UIMissionText()->Stop();
  UIExtension::Hide(skipButton);
  UIExtension::Show(nextButton);
  nextButton->PlayRevealAnimation();
}
void ConversationPopupFullModule::StopReveal() {
  if (!typing) return;
  Kill(std::exchange(typing, nullptr));
  if (bodyText) bodyText->SetVisible(INT_MAX);
  Data_Audio::sounds().UIMissionText()->Stop();
}

}  // namespace UI::Popups
