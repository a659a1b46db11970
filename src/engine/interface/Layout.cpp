#include "engine/interface/Layout.h"
#include "engine/core/Register.h"

namespace engine {

REGISTER(LayoutElement);
REGISTER(HorizontalLayout);
REGISTER(VerticalLayout);
REGISTER(GridLayout);
REGISTER(FitContent);
REGISTER(FitAspect);

void LayoutElement::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(size);
  FIELD(minimum);
  FIELD(grow);
  FIELD(natural);
  FIELD(ignore);
}

// Returns the length that an object would like to have. Its LayoutElement decides, then its content, then its present size.
static float PreferredLength(RectTransform& rect, int axis) {
  const LayoutElement* element = rect.parts.element;
  const float minLength = element ? element->Minimum()[axis] : 0;
  const bool isSizeSet = element && element->Size()[axis] >= 0;
  if (isSizeSet) return std::max(minLength, element->Size()[axis]);
  const float ownLength = rect.parts.measured ? rect.parts.measured->Measure(axis) : rect.Place().size[axis];
  return std::max(minLength, ownLength);
}

// Places an object along one axis of its parent. start: distance from the left, or from the top
static void PlaceAlong(RectTransform& rect, int axis, float start, float length) {
  Placement p = rect.Place();
  const bool isVertical = axis == verticalAxis;
  const float anchor = isVertical ? 1 : 0;  // y points up
  p.anchorMin[axis] = anchor;
  p.anchorMax[axis] = anchor;
  p.size[axis] = length;
  p.position[axis] = isVertical ? -start - length * (1 - p.pivot.y) : start + length * p.pivot.x;
  rect.SetPlace(p);
}

// ---- groups

LayoutGroup::LayoutGroup() {
  rect.parts.layout = this;
  rect.parts.measured = this;
}
void LayoutGroup::InvalidateRefs() {
  ClearPart(rect.parts.layout, this);
  ClearPart(rect.parts.measured, static_cast<Measured*>(this));
  RectPart::InvalidateRefs();
}

void LayoutGroup::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(padding);
  FIELD(spacing);
  FIELD(align);
}

std::vector<RectTransform*> LayoutGroup::ArrangedChildren() const {
  std::vector<RectTransform*> children;
  for (auto& child : object->Children()) {
    RectTransform* childRect = ShownRect(*child);
    if (!childRect) continue;
    const LayoutElement* element = childRect->parts.element;
    if (!element || !element->IsIgnored()) children.push_back(childRect);
  }
  return children;
}

// ---- rows and columns

void RowLayout::Declare(Declaration& d) {
  LayoutGroup::Declare(d);
  FIELD(stretch);
}

float RowLayout::TotalSpacing(size_t childCount) const {
  const size_t gaps = childCount > 0 ? childCount - 1 : 0;
  return spacing * float(gaps);
}

float RowLayout::Measure(int axis) {
  if (axis == verticalAxis && IsEnabled()) Arrange(horizontalAxis);  // heights depend on widths, see Measured
  float sum = 0;
  float largest = 0;
  const auto children = ArrangedChildren();
  for (auto& child : children) {
    const float preferred = PreferredLength(*child, axis);
    sum += preferred;
    largest = std::max(largest, preferred);
  }
  return TotalPadding(axis) + (axis == mainAxis ? sum + TotalSpacing(children.size()) : largest);
}

void RowLayout::Arrange(int axis) {
  if (axis == mainAxis) ArrangeAlongRow();
  else ArrangeAcrossRow();
}

void RowLayout::ArrangeAcrossRow() {
  const int axis = mainAxis == horizontalAxis ? verticalAxis : horizontalAxis;
  const float innerLength = InnerLength(axis);
  for (auto& child : ArrangedChildren()) {
    const float length = stretch ? innerLength : std::min(PreferredLength(*child, axis), innerLength);
    PlaceAlong(*child, axis, PaddingBefore(axis) + (innerLength - length) * AlignmentFromStart(axis), length);
  }
}

// Gives each child its preferred length, then distributes the remaining space by weight. If no child grows, the group's alignment
// decides where the row lies in the free space.
void RowLayout::ArrangeAlongRow() {
  struct Item {
    RectTransform* rect;
    float length;
    float minLength;
    float weight;  // share of the free space that the item gets, relative to the other items
  };
  const auto children = ArrangedChildren();
  std::vector<Item> items;
  float totalWeight = 0;
  float remaining = InnerLength(mainAxis) - TotalSpacing(children.size());
  for (auto& child : children) {
    const LayoutElement* element = child->parts.element;
    const float minLength = element ? element->Minimum()[mainAxis] : 0;
    const float weight = element ? element->Grow() : 0;
    const bool growsFromZero = weight > 0 && !element->IsNatural();
    const float length = growsFromZero ? 0 : PreferredLength(*child, mainAxis);
    items.push_back({.rect = child, .length = length, .minLength = minLength, .weight = weight});
    totalWeight += weight;
    remaining -= length;
  }

  for (Item& item : items)
    if (item.weight > 0) item.length = std::max(item.minLength, item.length + remaining * item.weight / totalWeight);

  float position = PaddingBefore(mainAxis);
  if (totalWeight <= 0) position += std::max(remaining, 0.f) * AlignmentFromStart(mainAxis);
  for (const Item& item : items) {
    PlaceAlong(*item.rect, mainAxis, position, item.length);
    position += item.length + spacing;
  }
}

// ---- grids; see GridLayout::columns for the two kinds

void GridLayout::Declare(Declaration& d) {
  LayoutGroup::Declare(d);
  FIELD(cell);
  FIELD(columns);
}

int GridLayout::ColumnCount() const {
  if (columns > 0) return columns;
  constexpr float tolerance = .01f;  // units; without it, a rounding error could reduce the number of columns
  return std::max(1, int((InnerLength(horizontalAxis) + spacing + tolerance) / (cell.x + spacing)));
}

Vector2 GridLayout::CellSize() const {
  if (columns <= 0) return cell;
  const float totalWidth = InnerLength(horizontalAxis) - spacing * float(columns - 1);
  return {totalWidth / float(columns), cell.y};
}

float GridLayout::Measure(int axis) {
  const int childCount = int(ArrangedChildren().size());
  if (axis == horizontalAxis) {
    // The width isn't known yet. So a grid without fixed columns puts all children in one row, and cells have the given width.
    const int columnCount = columns > 0 ? columns : std::max(1, childCount);
    return TotalPadding(horizontalAxis) + float(columnCount) * (cell.x + spacing) - spacing;
  }
  const int rowCount = (childCount + ColumnCount() - 1) / ColumnCount();  // rounded up
  return TotalPadding(verticalAxis) + std::max(0.f, float(rowCount) * (cell.y + spacing) - spacing);
}

void GridLayout::Arrange(int axis) {
  const bool isHorizontal = axis == horizontalAxis;
  const auto children = ArrangedChildren();
  const int columnCount = ColumnCount();
  const Vector2 size = CellSize();
  float start = PaddingBefore(axis);
  if (isHorizontal) {
    const float unused = InnerLength(horizontalAxis) + spacing - float(columnCount) * (size.x + spacing);
    start += unused * AlignmentFromStart(axis);  // vertically, the rows always begin at the top
  }
  for (size_t i = 0; i < children.size(); ++i) {
    const int columnOrRow = isHorizontal ? int(i) % columnCount : int(i) / columnCount;
    PlaceAlong(*children[i], axis, start + float(columnOrRow) * (size[axis] + spacing), size[axis]);
  }
}

// ---- fitting

void FitContent::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(width);
  FIELD(height);
}

void FitContent::Fit() {
  if (width) rect.SetWidth(PreferredLength(rect, horizontalAxis));
  if (height) rect.SetHeight(PreferredLength(rect, verticalAxis));
}

void FitAspect::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(mode);
  FIELD(aspect);
}

void FitAspect::Fit() {
  if (aspect <= 0) return;
  if (mode == Mode::WidthControlsHeight) return rect.SetHeight(rect.Width() / aspect);
  if (mode == Mode::HeightControlsWidth) return rect.SetWidth(rect.Height() * aspect);

  Ref<RectTransform> parent = rect.ParentRect();
  if (!parent) return;
  const Vector2 parentSize = parent->Size();
  const Vector2 withParentsWidth(parentSize.x, parentSize.x / aspect);
  const Vector2 withParentsHeight(parentSize.y * aspect, parentSize.y);
  const bool isTooHigh = withParentsWidth.y > parentSize.y;
  const Vector2 inside = isTooHigh ? withParentsHeight : withParentsWidth;
  const Vector2 covering = isTooHigh ? withParentsWidth : withParentsHeight;
  const Vector2 size = mode == Mode::FitInParent ? inside : covering;
  rect.SetPlace({.anchorMin = {0, 0}, .anchorMax = {1, 1}, .pivot = rect.Pivot(), .position = {0, 0}, .size = size - parentSize});
}

// ---- running a layout

enum class LayoutScope : uint8_t { Changed, All };

static void LayOut(RectTransform& rect, LayoutScope scope) {
  if (scope == LayoutScope::Changed && !rect.needsLayout) return;
  rect.NotifyPendingResize();
  if (rect.parts.fitter && rect.parts.fitter->IsEnabled()) rect.parts.fitter->Fit();
  if (auto* group = rect.parts.layout; group && group->IsEnabled()) {
    group->Arrange(horizontalAxis);
    group->Arrange(verticalAxis);
  }
  for (auto& child : rect.object->Children())
    if (auto* childRect = ShownRect(*child)) LayOut(*childRect, scope);
  // needsLayout is set last, since Fit and Arrange have marked this object again. The object stays marked if one of its children
  // is: a child may have changed a sibling that was finished, and the next pass only visits marked objects.
  rect.needsLayout = std::ranges::any_of(rect.object->Children(), [](auto& child) {
    const RectTransform* childRect = ShownRect(*child);
    return childRect && childRect->needsLayout;
  });
}
void LayOutChanged(RectTransform& rect) { LayOut(rect, LayoutScope::Changed); }
void LayOutAll(RectTransform& rect) { LayOut(rect, LayoutScope::All); }

}  // namespace engine
