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
  UIGradient(int axis, engine::Color from, engine::Color to) : axis(axis), from(from), to(to) {}
  const int axis;      // 0: horizontal, 1: vertical
  engine::Color from;  // colour at the left or bottom edge
  engine::Color to;    // colour at the right or top edge
};

class UIGradientHorizontal : public UIGradient {
 public:
  UIGradientHorizontal() : UIGradient(/*axis=*/0, {0, 0, 0}, {1, 1, 1}) {}
  void Declare(engine::Declaration& d) override;
};

class UIGradientVertical : public UIGradient {
 public:
  UIGradientVertical() : UIGradient(/*axis=*/1, {0, 0, 0}, {1, 1, 1}) {}
  void Declare(engine::Declaration& d) override;
};
