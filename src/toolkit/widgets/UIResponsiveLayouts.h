#pragma once
#include "engine/interface/Layout.h"
#include "toolkit/widgets/UIResponsiveListener.h"

// Settings of a row or a column for portrait or landscape.
struct UIResponsiveGroup {
  engine::Vector4 padding{0};  // left, top, right, bottom; units
  float spacing = 0;           // units
  engine::Point align{0, 1};   // top left
  bool enabled = true;         // false: the children keep their positions
  bool stretch = true;         // the children fill the space across the row or column
  bool isHorizontal = false;   // a row instead of a column; only UIResponsiveLayoutSwap can change this
  void Declare(engine::Declaration& d);
  void ApplyTo(engine::RowLayout& group) const;
};

// Changes the layout of the group on the same object when the device is rotated. Base of the classes that templates use.
class UIResponsiveLayout : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 protected:
  const UIResponsiveGroup& SettingsFor(bool isPortrait) const { return isPortrait ? portrait : landscape; }
  UIResponsiveGroup portrait;
  UIResponsiveGroup landscape;
};

// Like UIResponsiveLayout, but also turns a row into a column and back.
class UIResponsiveLayoutSwap : public UIResponsiveLayout {
 public:
  void TriggerResponse(bool isPortrait) override;
};
