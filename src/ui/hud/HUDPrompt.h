#pragma once
#include <string>
#include "engine/animation/Animator.h"
#include "engine/core/Routine.h"
#include "engine/interface/Graphics.h"
#include "toolkit/framework/Transition.h"

namespace UI {

// A banner in the HUD. Its container has several children, of which it shows one. Its animator has the states "Show" and "Hide";
// "Hide" ends by calling OnHideAnimationComplete. Delays are in seconds of real time. Showing and hiding cancel a pending Show or
// HideDelayed.
class HUDPrompt : public engine::Component {
 public:
  engine::Ref<HUDPrompt> SetContent(engine::Ref<engine::RectTransform> content);
  engine::Ref<HUDPrompt> SetContent(const std::string& name);  // name of a child of the content container; shows nothing if unknown
  engine::Ref<engine::RectTransform> Content() const { return mCurrentContent; }
  template <class T> engine::Ref<T> GetContentInChildren() const {
    return mCurrentContent ? mCurrentContent->object->Get<T>(engine::Scope::Descendants) : nullptr;
  }

  void Show(float delay = 0);  // if this content is already shown, it stays without a new animation
  void Hide(Transition transition);
  void HideDelayed(float delay);
  void OnHideAnimationComplete() { mShowing = false; }

  void AtCreation() override;
  void AtEnable() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  template <class T> engine::Ref<T> GetContent() const { return mCurrentContent ? mCurrentContent->object->Get<T>() : nullptr; }

 private:
  void StopShowDelayed();
  void StopHideDelayed();
  void HideAllContent();  // and the prompt itself
  engine::Routine ShowLater(float delay);
  engine::Routine HideLater(float delay);
  engine::Ref<engine::RectTransform> m_RootContainer;
  engine::Ref<engine::RectTransform> m_ContentContainer;
  engine::Ref<engine::RectTransform> mCurrentContent;
  engine::Ref<engine::Animator> mAnimator;
  engine::Ref<engine::RunningRoutine> mDelayedShow;
  engine::Ref<engine::RunningRoutine> mDelayedHide;
  bool mContentChanged = false;  // the content has changed since the prompt was last shown
  bool mShowing = false;
};

}  // namespace UI
