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
void LayoutGroup::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(padding);
  FIELD(spacing);
  FIELD(align);
  FIELD(stretch);
}
void GridLayout::Declare(Declaration& d) {
  LayoutGroup::Declare(d);
  FIELD(cell);
  FIELD(columns);
}
void FitContent::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(width);
  FIELD(height);
}
void FitAspect::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(mode);
  FIELD(aspect);
}

LayoutGroup::LayoutGroup(int along) : along(along) {
  rect.parts.layout = this;
  rect.parts.measured = this;
}
void LayoutGroup::Forget() {
  ClearPart(rect.parts.layout, this);
  ClearPart(rect.parts.measured, static_cast<Measured*>(this));
  RectPart::Forget();
}

static float PreferredLength(RectTransform& rect, int axis) {
  const LayoutElement* element = rect.parts.element;
  const float minLength = element ? element->Minimum()[axis] : 0;
  if (element && element->Size()[axis] >= 0) return std::max(minLength, element->Size()[axis]);
  return std::max(minLength, rect.parts.measured ? rect.parts.measured->Measure(axis) : rect.Place().size[axis]);
}

static void Put(RectTransform& rect, int axis, float start, float length) {  // start: from the left, or the top
  Placement p = rect.Place();
  p.anchorMin[axis] = p.anchorMax[axis] = axis ? 1.f : 0.f;
  p.size[axis] = length;
  p.position[axis] = axis ? -start - length * (1 - p.pivot.y) : start + length * p.pivot.x;
  rect.SetPlace(p);
}

std::vector<RectTransform*> LayoutGroup::Rows() const {
  std::vector<RectTransform*> rows;
  for (auto& child : object->Children()) {
    auto* row = child->IsSwitchedOn() ? dynamic_cast<RectTransform*>(child->Transform().Get()) : nullptr;
    if (row && !(row->parts.element && row->parts.element->IsIgnored())) rows.push_back(row);
  }
  return rows;
}

float LayoutGroup::Measure(int axis) {
  if (axis == 1 && IsEnabled()) Arrange(0);  // heights depend on widths
  float sum = 0, largest = 0;
  auto rows = Rows();
  for (auto& row : rows) {
    float preferred = PreferredLength(*row, axis);
    sum += preferred;
    largest = std::max(largest, preferred);
  }
  return Around(axis) + (axis == along ? sum + spacing * float(std::max<size_t>(rows.size(), 1) - 1) : largest);
}

void LayoutGroup::Arrange(int axis) {
  auto rows = Rows();
  const float inner = Inner(axis), side = axis ? 1 - align.y : align.x;
  if (axis != along) {
    for (auto& row : rows) {
      float length = stretch ? inner : std::min(PreferredLength(*row, axis), inner);
      Put(*row, axis, Before(axis) + (inner - length) * side, length);
    }
    return;
  }
  std::vector<float> lengths, shares;
  float left = inner - spacing * float(std::max<size_t>(rows.size(), 1) - 1), growing = 0;
  for (auto& row : rows) {
    const LayoutElement* element = row->parts.element;
    shares.push_back(element ? element->Grow() : 0);
    lengths.push_back(shares.back() > 0 && !element->IsNatural() ? 0 : PreferredLength(*row, axis));
    growing += shares.back();
    left -= lengths.back();
  }
  for (size_t i = 0; i < rows.size(); ++i)
    if (shares[i] > 0) lengths[i] = std::max(0.f, lengths[i] + left * shares[i] / growing);
  float at = Before(axis) + (growing > 0 ? 0 : std::max(left, 0.f) * side);
  for (size_t i = 0; i < rows.size(); ++i) {
    Put(*rows[i], axis, at, lengths[i]);
    at += lengths[i] + spacing;
  }
}

// ---- grid

int GridLayout::Columns() const {
  return columns > 0 ? columns : std::max(1, int((Inner(0) + spacing + .01f) / (cell.x + spacing)));
}

Vector2 GridLayout::Cell() const {
  return {columns > 0 ? (Inner(0) - spacing * float(columns - 1)) / float(columns) : cell.x, cell.y};
}

float GridLayout::Measure(int axis) {
  if (axis == 0) return Around(0) + float(std::max(columns > 0 ? columns : int(Rows().size()), 1)) * (cell.x + spacing) - spacing;
  int lines = (int(Rows().size()) + Columns() - 1) / Columns();
  return Around(1) + std::max(0.f, float(lines) * (cell.y + spacing) - spacing);
}

void GridLayout::Arrange(int axis) {
  auto rows = Rows();
  const int across = Columns();
  const Vector2 size = Cell();
  float unused = axis ? 0 : (Inner(0) + spacing - float(across) * (size.x + spacing)) * align.x;
  for (size_t i = 0; i < rows.size(); ++i) {
    int place = axis ? int(i) / across : int(i) % across;
    Put(*rows[i], axis, Before(axis) + unused + float(place) * (size[axis] + spacing), size[axis]);
  }
}

// ---- fitting

void FitContent::Fit() {
  if (width) rect.SetSize(0, PreferredLength(rect, 0));
  if (height) rect.SetSize(1, PreferredLength(rect, 1));
}

void FitAspect::Fit() {
  if (aspect <= 0) return;
  if (mode == Mode::WidthControlsHeight) return rect.SetSize(1, rect.Width() / aspect);
  if (mode == Mode::HeightControlsWidth) return rect.SetSize(0, rect.Height() * aspect);
  Ref<RectTransform> above = rect.Above();
  if (!above) return;
  const Vector2 room = above->Size();
  const bool byHeight = (room.x / aspect > room.y) == (mode == Mode::FitInParent);  // whether the height determines the size
  const Vector2 size = byHeight ? Vector2(room.y * aspect, room.y) : Vector2(room.x, room.x / aspect);
  rect.SetPlace({{0, 0}, {1, 1}, rect.Pivot(), {0, 0}, size - room});
}

static void LayOut(RectTransform& rect, bool all) {
  if (!all && !rect.layoutDue) return;
  rect.TellPendingResize();
  if (rect.parts.fitter && rect.parts.fitter->IsEnabled()) rect.parts.fitter->Fit();
  if (auto* group = rect.parts.layout; group && group->IsEnabled()) {
    group->Arrange(0);
    group->Arrange(1);
  }
  for (auto& child : rect.object->Children())
    if (auto* below = child->IsSwitchedOn() ? dynamic_cast<RectTransform*>(child->Transform().Get()) : nullptr) LayOut(*below, all);
  rect.layoutDue = false;  // cleared last, since resizing marks the layout again
}
void LayOut(RectTransform& rect) { LayOut(rect, false); }
void Rebuild(RectTransform& rect) { LayOut(rect, true); }

}  // namespace engine
