#pragma once
#include "engine/interface/Layout.h"
#include "toolkit/widgets/UIResponsiveListener.h"

// The layout of a group in one orientation.
struct UIResponsiveGroup {
  engine::Vector4 padding{0};  // left, top, right, bottom
  float spacing = 0;
  engine::Point align{0, 1};
  bool enabled = true;
  bool stretch = true;
  bool isHorizontal = false;  // a row instead of a column; only for UIResponsiveLayoutSwap
  void Declare(engine::Declaration& d);
  void ApplyTo(engine::LayoutGroup& group) const;
};

// Changes the layout of the group on the same object.
class UIResponsiveLayout : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 protected:
  UIResponsiveGroup portrait;
  UIResponsiveGroup landscape;
};

// Also turns a row into a column and back.
class UIResponsiveLayoutSwap : public UIResponsiveLayout {
 public:
  void TriggerResponse(bool isPortrait) override;
};

// ---- not used by templates yet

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

// Changes the size and the spacing of a grid's cells.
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

// Changes the size of another object's cells, which are square.
class AvatarIconSize : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::GridLayout> buttons;
  float portrait = 200;   // units
  float landscape = 300;  // units
};

// Sets padding and spacing of a group by the screen's aspect ratio, whatever the orientation.
class VersusLoadingHorizontalLayoutSwap : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 private:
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
