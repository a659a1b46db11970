#pragma once
#include <utility>
#include <vector>
#include "engine/animation/Tween.h"
#include "engine/core/Callback.h"
#include "engine/interface/Graphics.h"
#include "toolkit/framework/AnimationDefinition.h"
#include "toolkit/framework/HomeHistoryTag.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/Transition.h"

class HomeScreenModule;
class MainNavButton;

// The bar with the tabs of the home screen. It determines which module is visible, and slides it in from the side of its button.
// Each shape of the screen has its own set of buttons.
class MainNav : public engine::RectPart {
 public:
  using Modules = std::vector<engine::Ref<HomeScreenModule>>;
  void SetModules(Modules modules) { homeModules = std::move(modules); }

  // Opens the tab. The first one appears at once, whatever the transition. No-op while a tab is sliding. OnSlideComplete: called when
  // the tab has slid in; not if it appears at once.
  void SetIndex(MainNavModules module, Transition transition, const engine::Callback<>& OnSlideComplete = {});
  bool IsSliding() const { return isSliding; }

  int CurrentIndex() const { return currentIndex; }                                  // -1 before the first selection
  MainNavModules GetSelectedModule() const { return MainNavModules(currentIndex); }  // only valid after the first selection
  engine::Ref<HomeScreenModule> GetCurrentModule() const { return currentIndex < 0 ? nullptr : homeModules[size_t(currentIndex)]; }

  void SetLocked(bool lockedState);  // true: presses have no effect; code can still select tabs
  bool IsLocked() const { return isLocked; }
  void OnClick(MainNavModules module);                                          // called by the tab's button
  engine::Ref<engine::RectTransform> GetButtonRT(MainNavModules module) const;  // the tab's button in the visible set

  void AtCreation() override;
  void AtFirstFrame() override { OnOrientationChanged(IsPortrait()); }
  void Declare(engine::Declaration& d) override;

 private:
  using Buttons = std::vector<engine::Ref<MainNavButton>>;
  enum class Side { Left, Right };

  // ---- buttons
  const Buttons& VisibleButtons() const { return IsPortrait() ? mainNavButtons : landscapeMainNavButtons; }
  void SetNavButtonindex(int index);  // shows only the button of that tab as selected
  void OnOrientationChanged(bool isPortrait);

  // ---- tabs
  void ShowAtOnce(engine::Ref<HomeScreenModule> target);
  // side: from which the target comes
  void SlideTo(engine::Ref<HomeScreenModule> target, Side side, const engine::Callback<>& OnSlideComplete);
  void SlideIn(engine::Ref<HomeScreenModule> module, Side from, const engine::Callback<>& OnSlideComplete);
  void SlideOut(engine::Ref<HomeScreenModule> module, Side to);
  engine::Ref<engine::Tween> Slide(engine::Ref<HomeScreenModule> module, float x);  // x: units; 0 fills the screen
  void BlockNavInput(bool locked);                                                  // true: no touch reaches the home screen

  Modules homeModules;  // in the order of MainNavModules
  int currentIndex = -1;
  bool isSliding = false;
  bool isLocked = false;

  // ---- set by the template
  Buttons mainNavButtons;           // for portrait
  Buttons landscapeMainNavButtons;  // both sets are in the order of MainNavModules
  engine::Ref<engine::SceneObject> portraitContainer;
  engine::Ref<engine::SceneObject> landscapeContainer;
  engine::Ref<engine::SceneObject> navBlocker;  // lies over the buttons, and takes their touches while the bar is locked
  engine::Ref<engine::SceneObject> landscapeNavBlocker;
  AnimationDefinition slideAnimation;
};
