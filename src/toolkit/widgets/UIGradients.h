#pragma once
#include "engine/interface/Graphics.h"

// Colours the graphic on the same object with a gradient, from left to right or from bottom to top.
class UIGradient : public engine::MeshEffect {
 public:
  void Modify(engine::ElementMesh& mesh, engine::Box box, const engine::DrawContext& context) override;

  // ---- not called by the game yet
  void SetColors(engine::Color begin, engine::Color end) {
    from = begin;
    to = end;
    MarkForRedraw();
  }

 protected:
  explicit UIGradient(int axis) : axis(axis) {}
  const int axis;               // horizontalAxis or verticalAxis
  engine::Color from{0, 0, 0};  // colour at the left or bottom edge
  engine::Color to{1, 1, 1};    // colour at the right or top edge
};

class UIGradientHorizontal : public UIGradient {
 public:
  UIGradientHorizontal() : UIGradient(engine::horizontalAxis) {}
  void Declare(engine::Declaration& d) override;
};

class UIGradientVertical : public UIGradient {
 public:
  UIGradientVertical() : UIGradient(engine::verticalAxis) {}
  void Declare(engine::Declaration& d) override;
};
