/*
 * Shows one child of a container at a time as a banner, using animator states for the transitions
 * and routines for the delays. SetContent picks the child and marks the content as changed; Show
 * then plays the animation if the prompt is hidden or that mark is set. At most one delayed
 * request is pending, since each new one first stops both routines.
 */
#include "ui/hud/HUDPrompt.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using namespace engine;

namespace UI {

REGISTER(HUDPrompt);

void HUDPrompt::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_RootContainer);
  FIELD(m_ContentContainer);
  CALL(OnHideAnimationComplete);
}

void HUDPrompt::AtCreation() {
  mAnimator = object->Get<Animator>();
  HideAllContent();
}

void HUDPrompt::AtEnable() {
  if (mShowing) return;
  mAnimator->Rebind();  // resets the animated parts now; a later reset would show hidden content again
  HideAllContent();
}

void HUDPrompt::HideAllContent() {
  for (auto& content : m_ContentContainer->object->Children()) content->SetActive(false);
  m_RootContainer->object->SetActive(false);
}

Ref<HUDPrompt> HUDPrompt::SetContent(Ref<RectTransform> content) {
  // HideAllContent deactivates the content but keeps mCurrentContent, so the same content may need
  // switching on again. It isn't marked as changed, so this alone doesn't replay the animation.
  if (content && content == mCurrentContent) {
    content->object->SetActive(true);
    return this;
  }
  if (mCurrentContent) mCurrentContent->object->SetActive(false);
  mCurrentContent = content;
  mContentChanged = true;
  if (content) {
    content->object->SetParent(m_ContentContainer->object, KeptPose::Local);
    content->object->SetActive(true);
  }
  LayOutAll(m_ContentContainer);
  return this;
}

Ref<HUDPrompt> HUDPrompt::SetContent(const std::string& name) {
  const Ref<SceneObject> content = m_ContentContainer->object->Child(name);
  return SetContent(content ? content->Get<RectTransform>() : nullptr);
}

static void StopAndClear(Ref<RunningRoutine>& routine) {
  if (routine) routine->Stop();
  routine = nullptr;
}

void HUDPrompt::StopShowDelayed() { StopAndClear(mDelayedShow); }
void HUDPrompt::StopHideDelayed() { StopAndClear(mDelayedHide); }

void HUDPrompt::Show(float delay) {
  StopShowDelayed();
  StopHideDelayed();
  if (mShowing && !mContentChanged) return;
  if (delay > 0) {
    // Leaves mShowing and mContentChanged untouched, so that the call from ShowLater gets past the
    // check above.
    mDelayedShow = StartRoutine(ShowLater(delay));
    return;
  }
  mContentChanged = false;
  // Set before the container is activated: if that runs AtEnable, it returns early instead of
  // hiding the content again.
  mShowing = true;
  m_RootContainer->object->SetActive(true);
  mAnimator->Play("Show");
}

void HUDPrompt::Hide(Transition transition) {
  StopShowDelayed();
  StopHideDelayed();
  if (!mShowing) return;
  mAnimator->BlendInto("Hide", .1f);  // also for Instant, so that the animator leaves the state "Show"
  mContentChanged = mShowing = false;
  if (transition == Transition::Instant) m_RootContainer->object->SetActive(false);
}

void HUDPrompt::HideDelayed(float delay) {
  StopShowDelayed();
  StopHideDelayed();
  // Show(2) followed at once by HideDelayed(5) shows nothing: the waiting show is gone, and Hide
  // later finds mShowing false.
  mDelayedHide = StartRoutine(HideLater(delay));
}

Routine HUDPrompt::ShowLater(float delay) {
  co_await RealSeconds(delay);
  Show();
}

Routine HUDPrompt::HideLater(float delay) {
  co_await RealSeconds(delay);
  Hide(Transition::Animated);
}

}  // namespace UI
