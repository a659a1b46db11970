#pragma once
#include "toolkit/framework/AnimationDefinition.h"
#include "toolkit/framework/HomeHistoryTag.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/widgets/KovraButton.h"

class HomeScreenModule;

// One tab's button: selected, it grows, lifts its icon and shows its name.
class MainNavButton : public engine::RectPart {
 public:
  static constexpr float animDuration = .25f;  // s
  void SelectItem(bool isPortrait);
  void DeselectItem(bool isPortrait);
  void SetDimensions();     // as it is while it isn't selected, at once
  void SetElementOffset();  // on a very long screen icon and name stand aside; for a bar that reaches into its corners
  void Press();

  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Show(bool isPortrait);
  void TweenBGColor(bool up);
  MainNavModules module = MainNavModules::Store;
  engine::Ref<engine::RectTransform> tabName;
  engine::Ref<engine::Image> bgImage, icon;
  std::string focusedBg, unfocusedBg;  // sprites
  engine::Colour focusedIcon{1, 1, 1, 1}, unfocusedIcon{1, 1, 1, 1};
  engine::Colour startingColor{0, 0, 0, 0}, targetColor{0, 0, 0, 0};  // of the background; the second: while selected
  float elementXOffset = 50;                                          // units
  float buttonDeltaY = 65, landscapeButtonDeltaY = 65;                // units that the icon is lifted
  float scaleFactor = 1.35f, landscapeScaleFactor = 1.35f;
  engine::Vector2 widthSmall{190, 173}, widthLarge{284, 173}, landscapeWidthSmall{190, 180}, landscapeWidthLarge{209, 250};
  bool selected = false;
};

// The bar with the tabs of the home screen. It decides which module is seen, and slides it in from the side where its button
// stands. There is a set of buttons for each shape of the screen.
class MainNav : public engine::RectPart {
 public:
  using Modules = std::vector<engine::Ref<HomeScreenModule>>;
  void SetModules(Modules modules) { homeModules = std::move(modules); }
  // The first one comes at once. Nothing happens while another one slides. The callback comes at the end of a slide.
  void SetIndex(int index, bool instant, const engine::Callback<>& OnSlideComplete = {});
  void SetIndex(MainNavModules module, bool instant, const engine::Callback<>& OnSlideComplete = {}) {
    SetIndex(int(module), instant, OnSlideComplete);
  }
  int CurrentIndex() const { return currentIndex; }  // -1: none yet
  MainNavModules GetSelectedModule() const { return MainNavModules(currentIndex); }
  engine::Ref<HomeScreenModule> GetCurrentModule() const { return currentIndex < 0 ? nullptr : homeModules[size_t(currentIndex)]; }
  engine::Ref<engine::RectTransform> GetButtonRT(MainNavModules module) const;  // of the set that shows
  bool IsSliding() const { return isSliding; }
  bool IsLocked() const { return isLocked; }
  void SetLocked(bool lockedState);  // for the player; code still selects tabs

  void OnClick(MainNavModules module);  // on one of its buttons

  void AtCreation() override;
  void AtFirstFrame() override { OnShapeChanged(IsPortrait()); }
  void Declare(engine::Declaration& d) override;

 private:
  using Buttons = std::vector<engine::Ref<MainNavButton>>;
  void OnShapeChanged(bool isPortrait);
  void SetNavButtonindex(int index);
  void SlideModule(
      engine::Ref<HomeScreenModule> module, int activeIndex, bool slideIn, const engine::Callback<>& OnSlideComplete = {});
  void BlockNavInput(bool locked);

  Buttons mainNavButtons, landscapeMainNavButtons;
  engine::Ref<engine::SceneObject> navBlocker, landscapeNavBlocker, portraitContainer, landscapeContainer;
  AnimationDefinition slideAnimation;
  Modules homeModules;
  int currentIndex = -1;
  bool isSliding = false, isLocked = false;
};
