#pragma once
#include "toolkit/widgets/UIResponsiveLayouts.h"

// Layouts for special cases, which change when the device is rotated. No template uses them yet.

// A column. This class makes UIResponsiveLayout available to templates.
class UIResponsiveVerticalLayout : public UIResponsiveLayout {};

// A row that can have a different spacing on tablets.
class UIResponsiveHorizontalLayout : public UIResponsiveLayout {
 public:
  void SetLandscapeSpacing(float spacing) { landscape.spacing = spacing; }  // takes effect at the next rotation
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  bool enabledTabletSpacing = false;
  float tabletSpacing = 20;  // units; only used in landscape
};

// Changes the size and the spacing of the cells of the grid on the same object.
class UIChangeGridCells : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  // units
  engine::Vector2 portraitCellSize{100};
  engine::Vector2 landscapeCellSize{100};
  float portraitSpacing = 0;
  float landscapeSpacing = 0;
};

// Changes the size of the square cells in another object's grid, for example the avatars to choose from.
class AvatarIconSize : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::GridLayout> buttons;
  float portrait = 200;   // units
  float landscape = 300;  // units
};

// Sets padding and spacing of the group on the same object by the aspect ratio of the screen. Every portrait screen gets the
// tablet's values.
class VersusLoadingHorizontalLayoutSwap : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  static constexpr float minWidescreenAspect = 2;  // width / height
  static constexpr float maxTabletAspect = 1.4f;   // includes 4:3, but not 3:2
  void SetLayout(engine::Vector4 padding, float spacing);

  // "Resolution" is the class of the aspect ratio, "offset" the padding: left, top, right, bottom. Lengths are in units.
  engine::Vector4 normalResolutionOffset{0};
  engine::Vector4 tabletResolutionOffset{0};
  engine::Vector4 widescreenResolutionOffset{0};
  float normalResolutionSpacing = 0;
  float tabletResolutionSpacing = 0;
  float widescreenResolutionSpacing = 0;
};

// Lets a scroll view scroll along the longer side of the screen.
class UIScrollerDirectionToggle : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  bool resetPositionOnChange = false;  // returns to the beginning after a rotation
};
