#pragma once
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/interface/Fields.h"
#include "engine/interface/RectTransform.h"

// Components that arrange children, or adapt the size of their object. Lengths are in units. An axis is horizontalAxis or
// verticalAxis.
namespace engine {

// Interface of components that compute their preferred size: texts, groups.
class Measured {
 public:
  virtual ~Measured() = default;
  // Returns the preferred width or height. Measure widths first: heights depend on them, so a group sets the widths of its children
  // before it measures its height.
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
  Vector2 size{-1, -1};  // below 0: the measured size
  Vector2 minimum{0};
  float grow = 0;        // its share of the row's remaining space, in relation to the other children's; 0: it keeps its size
  bool natural = false;  // true: gets its share in addition to its preferred size; false: gets only its share
  bool ignore = false;   // true: the group doesn't move it
};

// ---- groups

// Base of components that arrange the active children of their object. While a group is disabled, they keep their positions.
class LayoutGroup : public RectPart, public Measured {
 public:
  LayoutGroup();
  Vector4 Padding() const { return padding; }  // left, top, right, bottom
  float Spacing() const { return spacing; }
  void SetPadding(Vector4 to) { SetAndRelayout(padding, to); }
  void SetSpacing(float to) { SetAndRelayout(spacing, to); }
  void SetAlign(Point to) { SetAndRelayout(align, to); }
  virtual void Arrange(int axis) = 0;  // sets the positions and lengths of the children along this axis
  void Declare(Declaration& d) override;
  void AtEnable() override { rect.MarkLayout(); }
  void InvalidateRefs() override;

 protected:
  std::vector<RectTransform*> ArrangedChildren() const;  // active children, except those that a LayoutElement excludes
  float InnerLength(int axis) const { return rect.Size()[axis] - TotalPadding(axis); }          // length between the paddings
  float PaddingBefore(int axis) const { return axis == verticalAxis ? padding.y : padding.x; }  // at the top or the left
  float TotalPadding(int axis) const { return axis == verticalAxis ? padding.y + padding.w : padding.x + padding.z; }
  // Returns how the children are aligned along this axis: 0 is left or top, 1 is right or bottom.
  float AlignmentFromStart(int axis) const { return axis == verticalAxis ? 1 - align.y : align.x; }

  Vector4 padding{0};
  float spacing = 0;  // between two children
  Point align{0, 1};  // where the children lie if there is space left; the default is the top left
};

// Arranges the children in a row or a column.
class RowLayout : public LayoutGroup {
 public:
  void SetStretch(bool to) { SetAndRelayout(stretch, to); }
  float Measure(int axis) override;
  void Arrange(int axis) override;
  void Declare(Declaration& d) override;

 protected:
  explicit RowLayout(int mainAxis) : mainAxis(mainAxis) {}

 private:
  float TotalSpacing(size_t childCount) const;
  void ArrangeAlongRow();
  void ArrangeAcrossRow();

  const int mainAxis;   // the axis along which the children follow each other
  bool stretch = true;  // true: the children fill the space across the row; false: they keep their preferred size there
};

class HorizontalLayout : public RowLayout {
 public:
  HorizontalLayout() : RowLayout(horizontalAxis) {}
};

class VerticalLayout : public RowLayout {
 public:
  VerticalLayout() : RowLayout(verticalAxis) {}
};

// Arranges the children in equal cells, row by row.
class GridLayout : public LayoutGroup {
 public:
  void SetCell(Vector2 to) { SetAndRelayout(cell, to); }
  float Measure(int axis) override;
  void Arrange(int axis) override;
  void Declare(Declaration& d) override;

 private:
  int ColumnCount() const;
  Vector2 CellSize() const;
  // There are two kinds of grids. columns = 0: cells have the size `cell`, and there are as many columns as fit. Above 0: the grid
  // has this number of columns, which share its width; `cell` only determines the height.
  int columns = 0;
  Vector2 cell{100, 100};
};

// ---- sizes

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
  float aspect = 1;  // width / height
};

// ---- running the layout

void LayOutAll(RectTransform& rect);  // lays out the object and all its descendants, at once
inline void LayOutAll(Ref<RectTransform> rect) { LayOutAll(*rect); }
void LayOutChanged(RectTransform& rect);  // lays out only those objects whose layout is pending

}  // namespace engine
