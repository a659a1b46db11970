#pragma once
#include <string>
#include <utility>
#include <vector>
#include "toolkit/framework/AnimationDefinition.h"
#include "toolkit/framework/HomeHistoryTag.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/Transition.h"
#include "toolkit/widgets/KovraButton.h"

class HomeScreenModule;

// The button of a tab. While it is selected, it is larger, lifts its icon and shows its name.
class MainNavButton : public engine::RectPart {
 public:
  static constexpr float animDuration = .25f;  // s
  void SelectItem(bool isPortrait);            // animated
  void DeselectItem(bool isPortrait);          // animated
  void SetDimensions();                        // resets it to its unselected size, without animation
  void Press();                                // opens its tab

  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void SetElementOffset();  // moves icon and name aside on very long screens, for a bar that extends into the corners

 private:
  void AnimateToState(bool isPortrait);  // animates the change between selected and unselected
  void TweenBGColor();
  MainNavModules module = MainNavModules::Store;
  engine::Ref<engine::RectTransform> tabName;
  engine::Ref<engine::Image> bgImage;
  engine::Ref<engine::Image> icon;
  std::string focusedBg;    // sprite of the background while the button is selected
  std::string unfocusedBg;  // sprite of the background while the button isn't selected
  engine::Color focusedIcon{1, 1, 1, 1};
  engine::Color unfocusedIcon{1, 1, 1, 1};
  engine::Color startingColor{0, 0, 0, 0};  // colour of the background while the button isn't selected
  engine::Color targetColor{0, 0, 0, 0};    // colour of the background while the button is selected

  // ---- sizes and distances in units
  float elementXOffset = 50;  // distance by which icon and name move aside on very long screens
  float buttonDeltaY = 65;    // height by which the selected icon is lifted
  float landscapeButtonDeltaY = 65;
  float scaleFactor = 1.35f;  // scale of the selected icon
  float landscapeScaleFactor = 1.35f;
  // Width and height of the button. Small: unselected; large: selected.
  engine::Vector2 widthSmall{190, 173};
  engine::Vector2 widthLarge{284, 173};
  engine::Vector2 landscapeWidthSmall{190, 180};
  engine::Vector2 landscapeWidthLarge{209, 250};
  bool selected = false;
};

// The bar with the tabs of the home screen. It determines which module is visible, and slides it in from the side of its button.
// Each shape of the screen has its own set of buttons.
class MainNav : public engine::RectPart {
 public:
  using Modules = std::vector<engine::Ref<HomeScreenModule>>;
  void SetModules(Modules modules) { homeModules = std::move(modules); }
  // Opens the tab. The first one appears at once, whatever the transition. No-op while a tab is sliding.
  void SetIndex(MainNavModules module, Transition transition);
  int CurrentIndex() const { return currentIndex; }                                  // -1 before the first selection
  MainNavModules GetSelectedModule() const { return MainNavModules(currentIndex); }  // only valid after the first selection
  engine::Ref<HomeScreenModule> GetCurrentModule() const { return currentIndex < 0 ? nullptr : homeModules[size_t(currentIndex)]; }
  // The tab's button, from the set of buttons that is visible
  engine::Ref<engine::RectTransform> GetButtonRT(MainNavModules module) const;
  bool IsSliding() const { return isSliding; }
  bool IsLocked() const { return isLocked; }
  void SetLocked(bool lockedState);  // true: presses have no effect; code can still select tabs

  void OnClick(MainNavModules module);  // called by its buttons

  void AtCreation() override;
  void AtFirstFrame() override { OnOrientationChanged(IsPortrait()); }
  void Declare(engine::Declaration& d) override;

 private:
  using Buttons = std::vector<engine::Ref<MainNavButton>>;
  void OnOrientationChanged(bool isPortrait);
  void SetNavButtonindex(int index);  // highlights the button of that tab
  void ShowAtOnce(engine::Ref<HomeScreenModule> target);
  enum class Side { Left, Right };
  void SlideTo(engine::Ref<HomeScreenModule> target, Side side);  // side: from which the target comes
  void SlideIn(engine::Ref<HomeScreenModule> module, Side from);
  void SlideOut(engine::Ref<HomeScreenModule> module, Side to);
  // Moves a tab to the horizontal position x, in units
  engine::Ref<engine::Tween> Slide(engine::Ref<HomeScreenModule> module, float x);
  void BlockNavInput(bool locked);  // blocks touches on the whole screen

  Buttons mainNavButtons;
  Buttons landscapeMainNavButtons;
  // Lie over the buttons and take their touches while the bar is locked
  engine::Ref<engine::SceneObject> navBlocker;
  engine::Ref<engine::SceneObject> landscapeNavBlocker;
  engine::Ref<engine::SceneObject> portraitContainer;
  engine::Ref<engine::SceneObject> landscapeContainer;
  AnimationDefinition slideAnimation;
  Modules homeModules;
  int currentIndex = -1;
  bool isSliding = false;
  bool isLocked = false;
};
