#pragma once
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/interface/Fields.h"
#include "engine/interface/RectTransform.h"

namespace engine {

// Interface of components that compute their preferred size: texts, groups.
class Measured {
 public:
  virtual ~Measured() = default;
  // Axis 0 is the width, axis 1 the height, which depends on the width: a group therefore sets the widths of its children, when its
  // height is measured.
  virtual float Measure(int axis) = 0;  // units
};

// Settings of an object for the layout group around it.
class LayoutElement : public RectPart {
 public:
  LayoutElement() { rect.parts.element = this; }
  void SetSize(Vector2 to) { SetAndRelayout(size, to); }  // units; below 0 uses the measured size
  void SetMinimum(Vector2 to) { SetAndRelayout(minimum, to); }
  void SetGrow(float to) { SetAndRelayout(grow, to); }
  void SetIgnore(bool to) { SetAndRelayout(ignore, to); }
  Vector2 Size() const { return size; }
  Vector2 Minimum() const { return minimum; }
  float Grow() const { return grow; }         // weight for distributing the remaining space
  bool IsNatural() const { return natural; }  // grows from its measured size instead of from 0
  bool IsIgnored() const { return ignore; }   // the group doesn't move it
  void Declare(Declaration& d) override;
  void InvalidateRefs() override {
    ClearPart(rect.parts.element, this);
    RectPart::InvalidateRefs();
  }

 private:
  Vector2 size{-1, -1};
  Vector2 minimum{0};
  float grow = 0;
  bool natural = false;
  bool ignore = false;
};

// Arranges the active children in a row or a column. While it is disabled, they keep their positions.
class LayoutGroup : public RectPart, public Measured {
 public:
  Vector4 Padding() const { return padding; }  // left, top, right, bottom
  float Spacing() const { return spacing; }
  void SetPadding(Vector4 to) { SetAndRelayout(padding, to); }
  void SetSpacing(float to) { SetAndRelayout(spacing, to); }
  void SetAlign(Point to) { SetAndRelayout(align, to); }
  void SetStretch(bool to) { SetAndRelayout(stretch, to); }
  float Measure(int axis) override;
  virtual void Arrange(int axis);
  void Declare(Declaration& d) override;
  void AtEnable() override { rect.MarkLayout(); }
  void InvalidateRefs() override;

 protected:
  explicit LayoutGroup(int mainAxis);
  std::vector<RectTransform*> ArrangedChildren() const;
  // length that the paddings leave for the children
  float InnerLength(int axis) const { return rect.Size()[axis] - TotalPadding(axis); }
  float PaddingBefore(int axis) const { return axis ? padding.y : padding.x; }  // padding at the left or the top
  float TotalPadding(int axis) const { return axis ? padding.y + padding.w : padding.x + padding.z; }
  const int mainAxis;  // axis of the row: 0 is horizontal
  Vector4 padding{0};
  float spacing = 0;
  Point align{0, 1};    // where the row is in the free space, and where each child is across the row
  bool stretch = true;  // children fill the space across the row

 private:
  float TotalSpacing(size_t childCount) const;
  float AlignmentFromStart(int axis) const { return axis ? 1 - align.y : align.x; }  // 0: left or top, 1: right or bottom
  void ArrangeInRow(int axis);
  void AlignAcrossRow(int axis);
};

class HorizontalLayout : public LayoutGroup {
 public:
  HorizontalLayout() : LayoutGroup(0) {}
};

class VerticalLayout : public LayoutGroup {
 public:
  VerticalLayout() : LayoutGroup(1) {}
};

// Arranges the children in equal cells, row by row.
class GridLayout : public LayoutGroup {
 public:
  GridLayout() : LayoutGroup(/*mainAxis=*/1) {}  // a grid doesn't use the main axis
  void SetCell(Vector2 to) { SetAndRelayout(cell, to); }
  float Measure(int axis) override;
  void Arrange(int axis) override;
  void Declare(Declaration& d) override;

 private:
  int Columns() const;
  Vector2 Cell() const;
  Vector2 cell{100, 100};
  // 0: as many columns as fit, with cells of the given size. Above 0: this number of columns, which share the width.
  int columns = 0;
};

// Sets the size of its own object, before its children are arranged.
class Fitter : public RectPart {
 public:
  Fitter() { rect.parts.fitter = this; }
  virtual void Fit() = 0;
  void AtEnable() override { rect.MarkLayout(); }
  void InvalidateRefs() override {
    ClearPart(rect.parts.fitter, this);
    RectPart::InvalidateRefs();
  }
};

// Makes its object as large as the content.
class FitContent : public Fitter {
 public:
  void Fit() override;
  void Declare(Declaration& d) override;

 private:
  bool width = false;
  bool height = true;
};

// Keeps an aspect ratio: one side determines the other, or the object fits into its parent, or covers it.
class FitAspect : public Fitter {
 public:
  ENUM_IN_CLASS(Mode, WidthControlsHeight, HeightControlsWidth, FitInParent, EnvelopeParent);
  void SetAspect(float widthByHeight) { SetAndRelayout(aspect, widthByHeight); }
  void SetMode(Mode to) { SetAndRelayout(mode, to); }
  void Fit() override;
  void Declare(Declaration& d) override;

 private:
  Mode mode = Mode::FitInParent;
  float aspect = 1;
};

void LayOutAll(RectTransform& rect);  // lays out the object and all its descendants, at once
inline void LayOutAll(Ref<RectTransform> rect) { LayOutAll(*rect); }
void LayOutChanged(RectTransform& rect);  // the same, but only where a layout is pending

}  // namespace engine
