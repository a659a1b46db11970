#include "ui/garage/GarageGridSection.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/Copy/Garage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "ui/garage/GarageGridList.h"

using namespace engine;

REGISTER(GarageGridSectionView);

void GarageGridSection::SetPositionAlongAxis(RectTransform& rect, float position) {
  if (IsPortrait()) rect.SetAnchoredPosition({0, -position});
  else rect.SetAnchoredPosition({position, 0});
}

// ---- cars in rows

void GarageGridSectionView::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_HeaderView);
  FIELD(m_HeaderText);
  FIELD(tellsLevel);
}

void GarageGridSectionView::OnBinding(Shared<GarageGridSectionModel> model) {
  items.clear();
  for (Row<DCar> car : model->CarList)
    items.push_back(MakeShared<GarageGridItemModel>(GarageGridItemModel{model->GetCarOverrides(car), car}));
  const std::string text = HeaderText();
  m_HeaderText->SetText(text);
  if (!tellsLevel) list->SetCollectionText(text);
}

std::string GarageGridSectionView::HeaderText() const {
  if (tellsLevel) {
    const Row<DCopy> text = UICopy::Garage_Card_UnlockAtLevel();
    return text->NameSplit() + " " + DCopy::GetVars(text->DescriptionSplit(), Data()->CarList.at(0)->userUnlockLevel);
  }
  const UserGarageData& garage = Storage::User().GarageData();
  int owned = 0;
  int onLoan = 0;  // subtracted from the total, since these cars aren't part of the player's collection
  for (Row<DCar> car : Data()->CarList) {
    const auto userCar = garage.GetTypeOfCarFromGarage(car, LoanedCars::Include);
    if (!userCar) continue;
    if (userCar->IsSpecialCar()) ++onLoan;
    else ++owned;
  }
  return UICopy::Garage_YourCollection()->Vars(owned, int(Data()->CarList.size()) - onLoan);
}

float GarageGridSectionView::HeaderLength() const {
  return HasHeader() ? m_HeaderView->Size()[list->ScrollAxis()] + GarageGridList::Spacing : 0;
}

void GarageGridSectionView::UpdateDimensionsAndLayout(float newStart) {
  start = newStart;
  Clear();
  const int scrollAxis = list->ScrollAxis();
  const int crossAxis = 1 - scrollAxis;
  const float spacing = GarageGridList::Spacing;
  const float breadth = list->ViewBreadth();
  itemSize = list->ItemSize();
  itemsPerLine = std::max(1, int((breadth + spacing) / (itemSize[crossAxis] + spacing)));
  lineSpacing = itemSize[scrollAxis] + spacing;
  itemSize[crossAxis] = (breadth - spacing * float(itemsPerLine - 1)) / float(itemsPerLine);  // fills the line
  const int lines = (int(items.size()) + itemsPerLine - 1) / itemsPerLine;
  length = HeaderLength() + float(lines) * lineSpacing - spacing;  // there is no gap behind the last line
  OnViewScrolled();
}

void GarageGridSectionView::Clear() {
  for (auto& [index, view] : std::exchange(views, {})) list->GridItemViewPool().Release(view);
}

void GarageGridSectionView::OnViewScrolled() {
  const float viewStart = list->ScrollOffset() - (start + HeaderLength());  // scroll position, measured from the first line of cars
  const float viewEnd = viewStart + list->ViewLength();
  const int firstLine = std::max(0, int(std::floor(viewStart / lineSpacing)));
  const int endLine = std::max(0, int(std::ceil(viewEnd / lineSpacing)));
  const int firstItem = firstLine * itemsPerLine;
  const int endItem = std::min(int(items.size()), endLine * itemsPerLine);

  std::erase_if(views, [&](auto& entry) {
    const auto& [index, view] = entry;
    const bool isHidden = index < firstItem || index >= endItem;
    if (isHidden) list->GridItemViewPool().Release(view);
    return isHidden;
  });
  for (int i = firstItem; i < endItem; ++i)
    if (!views.contains(i)) ShowItem(i);
  UpdateHeader();
}

// The strip at the edge of the view (PinnedLength) hides the cars below it. A line of cars counts as hidden if half of it is.
// FirstVisibleItem and ScrollOffsetOf leave out the length of the heading: it moves the cars down, but also hides as much of them,
// since it stays at the edge.
std::optional<int> GarageGridSectionView::FirstVisibleItem(float scrollOffset) const {
  const float viewEdge = scrollOffset + list->PinnedLength();
  const int line = std::max(0, int(std::round((viewEdge - start) / lineSpacing)));
  const int item = line * itemsPerLine;
  if (item >= int(items.size())) return std::nullopt;
  return item;
}

float GarageGridSectionView::ScrollOffsetOf(int item) const {
  const float gap = HasHeader() ? 0 : GarageGridList::Spacing;  // space above the car; a heading contains it already
  return start + float(item / itemsPerLine) * lineSpacing - list->PinnedLength() - gap;
}

void GarageGridSectionView::ShowItem(int index) {
  const Ref<GarageGridItemView> view = list->GridItemViewPool().Acquire();
  views[index] = view;
  const int scrollAxis = list->ScrollAxis();
  Vector2 corner(0);
  corner[scrollAxis] = start + HeaderLength() + float(index / itemsPerLine) * lineSpacing;
  corner[1 - scrollAxis] = float(index % itemsPerLine) * (itemSize[1 - scrollAxis] + GarageGridList::Spacing);
  const Vector2 center = corner + itemSize / 2.f;  // the pivot, since a pressed item shrinks towards it
  view->RectTransform()->SetPlace({.anchorMin = {0, 1}, .anchorMax = {0, 1}, .position = {center.x, -center.y}, .size = itemSize});
  view->Bind(items[size_t(index)]);
  view->ShowAsRecommended(list->IsRecommended(view->CarData()));
  view->OnClickHandler = list->ItemClicked;
}

void GarageGridSectionView::UpdateHeader() {
  m_HeaderView->object->SetActive(HasHeader());
  const float viewEdge = list->ScrollOffset() + list->PinnedLength();
  // The heading stays at the edge of the view until the end of its section pushes it out.
  const float lastPosition = std::max(start, start + length - m_HeaderView->Size()[list->ScrollAxis()]);
  SetPositionAlongAxis(*m_HeaderView, Clamp(viewEdge, start, lastPosition));
}
