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
  // Returns the width (axis 0) or the height (axis 1), in units. Measure widths first: heights depend on them, so a group sets the
  // widths of its children before it measures its height.
  virtual float Measure(int axis) = 0;
};

// Settings of an object for the layout group around it.
class LayoutElement : public RectPart {
 public:
  LayoutElement() { rect.parts.element = this; }
  // See the fields below.
  Vector2 Size() const { return size; }
  Vector2 Minimum() const { return minimum; }
  float Grow() const { return grow; }
  bool IsNatural() const { return natural; }
  bool IsIgnored() const { return ignore; }
  void SetSize(Vector2 to) { SetAndRelayout(size, to); }
  void SetMinimum(Vector2 to) { SetAndRelayout(minimum, to); }
  void SetGrow(float to) { SetAndRelayout(grow, to); }
  void SetIgnore(bool to) { SetAndRelayout(ignore, to); }
  void Declare(Declaration& d) override;
  void InvalidateRefs() override {
    ClearPart(rect.parts.element, this);
    RectPart::InvalidateRefs();
  }

 private:
  Vector2 size{-1, -1};  // units; below 0: the measured size
  Vector2 minimum{0};    // units
  float grow = 0;        // its share of the row's remaining space, in relation to the other children's; 0: it keeps its size
  bool natural = false;  // true: gets its share in addition to its preferred size; false: gets only its share
  bool ignore = false;   // true: the group doesn't move it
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
  virtual void Arrange(int axis);  // sets the positions and lengths of the children along this axis
  void Declare(Declaration& d) override;
  void AtEnable() override { rect.MarkLayout(); }
  void InvalidateRefs() override;

 protected:
  explicit LayoutGroup(int mainAxis = 1);
  std::vector<RectTransform*> ArrangedChildren() const;
  // The length between the paddings.
  float InnerLength(int axis) const { return rect.Size()[axis] - TotalPadding(axis); }
  float PaddingBefore(int axis) const { return axis ? padding.y : padding.x; }  // padding at the left or the top
  float TotalPadding(int axis) const { return axis ? padding.y + padding.w : padding.x + padding.z; }
  float AlignmentFromStart(int axis) const { return axis ? 1 - align.y : align.x; }  // 0: left or top, 1: right or bottom
  const int mainAxis;  // axis of the row: 0 is horizontal; not used by grids
  Vector4 padding{0};
  float spacing = 0;
  // Where the children lie if there is space left: along the row, all of them together; across it, each by itself. The default is
  // the top left.
  Point align{0, 1};
  bool stretch = true;  // children fill the space across the row

 private:
  float TotalSpacing(size_t childCount) const;
  void ArrangeInRow(int axis);
  void AlignAcrossRow(int axis);
};

class HorizontalLayout : public LayoutGroup {
 public:
  HorizontalLayout() : LayoutGroup(horizontalAxis) {}
};

class VerticalLayout : public LayoutGroup {
 public:
  VerticalLayout() : LayoutGroup(verticalAxis) {}
};

// Arranges the children in equal cells, row by row.
class GridLayout : public LayoutGroup {
 public:
  void SetCell(Vector2 to) { SetAndRelayout(cell, to); }
  float Measure(int axis) override;
  void Arrange(int axis) override;
  void Declare(Declaration& d) override;

 private:
  int Columns() const;
  Vector2 Cell() const;
  // There are two kinds of grids. columns = 0: cells have the size `cell`, and there are as many columns as fit. Above 0: the grid
  // has this number of columns, which share its width; `cell` only determines the height.
  int columns = 0;
  Vector2 cell{100, 100};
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
  bool width = false;  // true: the content determines the width
  bool height = true;  // true: the content determines the height
};

// Keeps an aspect ratio: one side determines the other, or the object fits into its parent, or covers it (EnvelopeParent).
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
void LayOutChanged(RectTransform& rect);  // lays out only those objects whose layout is pending

}  // namespace engine
