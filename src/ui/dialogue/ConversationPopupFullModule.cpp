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

void ConversationPopupFullModule::AtDestruction() {
  FinishTyping();
  ConversationPopupBaseModule::AtDestruction();
}

// ---- entrance. Distances are in units, durations in s.

// Moves a half of the background out of the way. distance: upwards
static void OpenShutter(Ref<RectTransform> shutter, float distance) {
  constexpr float duration = .6f;
  Tween::AnchorMoveY(shutter, distance, duration)->SetEase(Ease::InOutCubic)->SetUnscaled();
}

// Moves an element to its place. startOffset: how far to the right of that place it starts
static void SlideIn(Ref<RectTransform> element, float startOffset, float duration) {
  Tween::CompleteAndKillAll(element);
  const float startX = element->AnchoredPosition().x + startOffset;
  Tween::AnchorMoveX(element, startX, duration)->SetEase(Ease::OutCubic)->From()->SetUnscaled();
}

static void RevealGroup(Ref<CanvasGroup> group, float duration, float delay = 0) {
  group->SetAlpha(0);
  Tween::Fade(group, 1, duration)->SetDelay(delay)->SetUnscaled();
}

void ConversationPopupFullModule::AnimateIn() {
  Data_Audio::sounds().UIMissionBrief()->Play();
  OpenShutter(backgroundTop, backgroundTop->Height());
  OpenShutter(backgroundBottom, -backgroundBottom->Height());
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
  const Ref<engine::RectTransform> title = &titleText->rect;
  Tween::AnchorMoveX(title, title->AnchoredPosition().x - titleDistance, titleDuration)->From()->SetUnscaled();
  Tween::Scale(title, Vector3(1, 0, 1), titleDuration)->SetEase(Ease::OutCubic)->From()->SetUnscaled();

  constexpr float flareStart = 950, flareEnd = -950;  // x from the middle of the screen; positive: to the right
  constexpr float flareDuration = .9f, flareFadeDuration = .3f;
  UIExtension::SetX(lensFlare, flareStart);
  lensFlare->SetAlpha(0);
  Tween::Fade(lensFlare, 1, flareFadeDuration)->SetUnscaled();
  Tween::AnchorMoveX(&lensFlare->rect, flareEnd, flareDuration)->SetUnscaled()->OnComplete(To(this, [this] {
    UIExtension::Hide(lensFlare);
  }));
}

void ConversationPopupFullModule::AnimateSpeaker() {
  SlideIn(&characterImage->rect, /*startOffset=*/450, /*duration=*/.45f);
  RevealGroup(infoGroup, /*duration=*/.25f, /*delay=*/.2f);
}

// ---- text

void ConversationPopupFullModule::TypeText() {
  FinishTyping();
  UIExtension::Show(skipButton);
  UIExtension::Hide(nextButton);
  Data_Audio::sounds().UIMissionText()->Play();
  typeTween = AnimationHelper::RevealText(bodyText, To<&ConversationPopupFullModule::ShowNextButton>(this), /*delay=*/.3f);
}

void ConversationPopupFullModule::OnSkipClick() {
  FinishTyping();
  ShowNextButton();
}

void ConversationPopupFullModule::FinishTyping() {
  if (!typeTween) return;
  Kill(std::exchange(typeTween, nullptr));
  if (bodyText) bodyText->SetVisibleCount(/*characters=*/INT_MAX);
  Data_Audio::sounds().UIMissionText()->Stop();
}

// Called when the whole text is visible.
void ConversationPopupFullModule::ShowNextButton() {
  Data_Audio::sounds().UIMissionText()->Stop();
  UIExtension::Hide(skipButton);
  UIExtension::Show(nextButton);
  constexpr float duration = .3f;
  SlideIn(&nextButton->rect, /*startOffset=*/-30, duration);
  RevealGroup(nextButton->object->Get<engine::CanvasGroup>(), duration);
}

void ConversationPopupFullModule::AnimateOut(Callback<> onAnimatedOut) {
  FinishTyping();
  onAnimatedOut();  // comes last, since it may show the next line in this panel, and start to type its text
}

}  // namespace UI::Popups
