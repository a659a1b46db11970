// The part of ConversationPopup that darkens the screen behind the panel.
#include "engine/interface/Graphics.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/dialogue/ConversationPopup.h"

using namespace engine;

namespace UI::Popups {

static constexpr float backgroundFadeIn = .2f;  // s

static Static<Ref<Graphic>> fadingBackground;  // background of the last conversation while it fades out

bool ConversationPopup::IsBackgroundWanted() const {
  using enum ConversationDarkenBackground;
  if (settings.DarkBackground != Default) return settings.DarkBackground == On;
  return !settings.IgnoreInput && (!line.convo || line.convo->darkenBG);
}

// Shows or hides the background for a new line.
void ConversationPopup::SetupBackground() {
  if (!backgroundImage) return;
  const bool wasShown = std::exchange(isBackgroundShown, IsBackgroundWanted());
  if (wasShown && isBackgroundShown) return;

  Tween::KillAll(backgroundImage);
  backgroundImage->object->SetActive(isBackgroundShown);
  backgroundImage->SetAlpha(0);
  if (!isBackgroundShown) return;
  constexpr float delay = .1f;  // s
  Tween::Fade(backgroundImage, backgroundAlpha, backgroundFadeIn)->SetEase(Ease::Linear)->SetDelay(delay)->SetUnscaled();
}

// ---- from one conversation to the next. The background stays on the screen when its popup closes, and fades out slowly. If
// another conversation opens meanwhile, its own background starts with the opacity that the old one has reached. Otherwise the
// screen would flash up between the two.

// Called when the popup closes.
void ConversationPopup::DetachBackground() {
  const bool isVisible = isBackgroundShown && !UIScreenManager::IsCovering();  // a loading screen hides everything
  if (!isVisible) return;
  const Ref<SceneObject> popupContainer = UIPopupManager::Instance()->PopupContainer()->object;
  const Ref<SceneObject> background = backgroundImage->object;
  background->SetParent(popupContainer->Parent(), KeptPose::Local);
  background->SetSiblingIndex(popupContainer->SiblingIndex());

  constexpr float fadeDuration = .5f;  // s
  Tween::KillAll(backgroundImage);
  Tween::Fade(backgroundImage, 0, fadeDuration)->SetEase(Ease::InQuad)->SetUnscaled()->OnComplete(Then([background] {
    if (background) background->Destroy();
  }));
  fadingBackground = backgroundImage;
}

// Called when the popup opens.
void ConversationPopup::TakeOverBackground() {
  if (!isBackgroundShown || !fadingBackground) return;
  Tween::KillAll(backgroundImage);
  backgroundImage->SetAlpha(fadingBackground->Alpha());
  Tween::Fade(backgroundImage, backgroundAlpha, backgroundFadeIn)->SetUnscaled();
  fadingBackground->object->Destroy();
}

}  // namespace UI::Popups
