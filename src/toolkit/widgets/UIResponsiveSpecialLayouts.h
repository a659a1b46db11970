#pragma once
#include "toolkit/widgets/UIResponsiveLayouts.h"

// Layouts for special cases, which change when the device is rotated. No template uses them yet.

class UIResponsiveVerticalLayout : public UIResponsiveLayout {};  // a column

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
  engine::Vector2 portraitCellSize{100};
  engine::Vector2 landscapeCellSize{100};
  float portraitSpacing = 0;
  float landscapeSpacing = 0;
};

// Changes the size of another object's cells, which are square, such as those of a choice of avatars.
class AvatarIconSize : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::GridLayout> buttons;
  float portrait = 200;   // units
  float landscape = 300;  // units
};

// Sets padding and spacing of the group on the same object by the screen's aspect ratio, whatever the orientation.
class VersusLoadingHorizontalLayoutSwap : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  // Padding in units: left, top, right, bottom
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
  bool resetPositionOnChange = false;
};
