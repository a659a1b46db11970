#pragma once
#include "engine/interface/Layout.h"
#include "toolkit/widgets/UIResponsiveListener.h"

// The layout of a group in one orientation.
struct UIResponsiveGroup {
  engine::Vector4 padding{0};  // left, top, right, bottom
  float spacing = 0;
  engine::Point align{0, 1};  // top left
  bool enabled = true;
  bool stretch = true;
  bool isHorizontal = false;  // a row instead of a column; only for UIResponsiveLayoutSwap
  void Declare(engine::Declaration& d);
  void ApplyTo(engine::LayoutGroup& group) const;
};

// Changes the layout of the group on the same object when the device is rotated.
class UIResponsiveLayout : public UIResponsiveListener {
 public:
  void TriggerResponse(bool isPortrait) override;
  void Declare(engine::Declaration& d) override;

 protected:
  UIResponsiveGroup portrait;
  UIResponsiveGroup landscape;
};

// Like UIResponsiveLayout, but also turns a row into a column and back.
class UIResponsiveLayoutSwap : public UIResponsiveLayout {
 public:
  void TriggerResponse(bool isPortrait) override;
};
