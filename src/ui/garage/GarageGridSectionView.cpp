#include "ui/garage/GarageGridSectionView.h"
#include "core/extensions/TextExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/Copy/Garage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "ui/garage/GarageGridList.h"

using namespace engine;

REGISTER(GarageGridSectionView);

void GarageGridSectionView::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_HeaderView);
  FIELD(m_HeaderText);
  FIELD(tellsLevel);
}

// ---- the heading

static std::string RequiredLevelText(const DCar& car) {
  const Row<DCopy> text = UICopy::Garage_Card_UnlockAtLevel();
  return Norv::Extensions::Trim(text->NameSplit()) + " " + DCopy::GetVars(text->DescriptionSplit(), car.userUnlockLevel);
}

// Tells how many of the cars the player owns. Cars on loan aren't part of the collection, so they don't count.
static std::string CollectionText(const std::vector<Row<DCar>>& cars) {
  const UserGarageData& garage = Storage::User().GarageData();
  int owned = 0;
  int onLoan = 0;
  for (Row<DCar> car : cars) {
    const auto userCar = garage.GetTypeOfCarFromGarage(car, LoanedCars::Include);
    if (!userCar) continue;
    if (userCar->IsSpecialCar()) ++onLoan;
    else ++owned;
  }
  return UICopy::Garage_YourCollection()->Vars(owned, int(cars.size()) - onLoan);
}

void GarageGridSectionView::OnBinding(Shared<GarageGridSectionModel> model) {
  items.clear();
  for (Row<DCar> car : model->CarList)
    items.push_back(MakeShared<GarageGridItemModel>(GarageGridItemModel{model->GetCarOverrides(car), car}));

  const std::string text = tellsLevel ? RequiredLevelText(*model->CarList.at(0)) : CollectionText(model->CarList);
  m_HeaderText->SetText(text);
  if (!tellsLevel) list->SetCollectionText(text);
}

float GarageGridSectionView::HeaderLength() const {
  return HasHeader() ? m_HeaderView->Size()[list->ScrollAxis()] + GarageGridList::Spacing : 0;
}

// Keeps the heading at the edge of the view, until the end of the section pushes it out.
void GarageGridSectionView::PlaceHeader() {
  m_HeaderView->object->SetActive(HasHeader());
  const float viewEdge = list->ScrollOffset() + list->PinnedLength();
  const float lastPosition = std::max(start, start + length - m_HeaderView->Size()[list->ScrollAxis()]);
  SetPositionAlongAxis(*m_HeaderView, Clamp(viewEdge, start, lastPosition));
}

// ---- layout

void GarageGridSectionView::UpdateDimensionsAndLayout(float newStart) {
  start = newStart;
  Clear();
  FitItemsIntoLine();
  const int lines = (int(items.size()) + itemsPerLine - 1) / itemsPerLine;         // rounded up
  length = HeaderLength() + float(lines) * lineSpacing - GarageGridList::Spacing;  // there is no gap after the last line
  OnViewScrolled();
}

// Places as many cards side by side as there is room for, and enlarges them until they fill the line.
void GarageGridSectionView::FitItemsIntoLine() {
  const int scrollAxis = list->ScrollAxis();
  const int lineAxis = 1 - scrollAxis;
  const float lineLength = list->ViewBreadth();
  const float spacing = GarageGridList::Spacing;
  itemSize = list->ItemSize();
  lineSpacing = itemSize[scrollAxis] + spacing;
  itemsPerLine = std::max(1, int((lineLength + spacing) / (itemSize[lineAxis] + spacing)));
  itemSize[lineAxis] = (lineLength - spacing * float(itemsPerLine - 1)) / float(itemsPerLine);
}

void GarageGridSectionView::Clear() {
  for (auto& [index, view] : std::exchange(views, {})) list->GridItemViewPool().Release(view);
}

// ---- scrolling

void GarageGridSectionView::OnViewScrolled() {
  const ItemRange visible = VisibleItems();
  std::erase_if(views, [&](auto& entry) {
    const auto& [index, view] = entry;
    const bool isHidden = !visible.Contains(index);
    if (isHidden) list->GridItemViewPool().Release(view);
    return isHidden;
  });
  for (int i = visible.begin; i < visible.end; ++i)
    if (!views.contains(i)) ShowItem(i);
  PlaceHeader();
}

GarageGridSectionView::ItemRange GarageGridSectionView::VisibleItems() const {
  const float viewStart = list->ScrollOffset() - (start + HeaderLength());  // scroll position, measured from the first line
  const float viewEnd = viewStart + list->ViewLength();
  const int firstLine = std::max(0, int(std::floor(viewStart / lineSpacing)));
  const int endLine = std::max(0, int(std::ceil(viewEnd / lineSpacing)));
  return {.begin = firstLine * itemsPerLine, .end = std::min(int(items.size()), endLine * itemsPerLine)};
}

void GarageGridSectionView::ShowItem(int index) {
  const Ref<GarageGridItemView> view = list->GridItemViewPool().Acquire();
  views[index] = view;

  const int line = index / itemsPerLine;
  const int placeInLine = index % itemsPerLine;
  const int scrollAxis = list->ScrollAxis();
  const int lineAxis = 1 - scrollAxis;
  Vector2 corner(0);  // upper left corner of the card; x points right, y down
  corner[scrollAxis] = start + HeaderLength() + float(line) * lineSpacing;
  corner[lineAxis] = float(placeInLine) * (itemSize[lineAxis] + GarageGridList::Spacing);
  const Vector2 center = corner + itemSize / 2.f;  // the pivot, since a pressed card shrinks towards it
  view->RectTransform()->SetPlace({.anchorMin = {0, 1}, .anchorMax = {0, 1}, .position = {center.x, -center.y}, .size = itemSize});

  view->Bind(items[size_t(index)]);
  view->ShowAsRecommended(list->IsRecommended(view->CarData()));
  view->OnClickHandler = list->ItemClicked;
}

// The list's pinned strip and the heading cover the beginning of the view. The next two functions can ignore the length of the
// heading: it moves the cards on by that length, but also covers as much of the view.

std::optional<int> GarageGridSectionView::FirstVisibleItem(float scrollOffset) const {
  const float viewEdge = scrollOffset + list->PinnedLength();
  const int line = std::max(0, int(std::round((viewEdge - start) / lineSpacing)));  // visible if at most half of it is covered
  const int item = line * itemsPerLine;
  if (item >= int(items.size())) return std::nullopt;
  return item;
}

float GarageGridSectionView::ScrollOffsetOf(int item) const {
  const float gap = HasHeader() ? 0 : GarageGridList::Spacing;  // space before the car; with a heading, the layout has it already
  return start + float(item / itemsPerLine) * lineSpacing - list->PinnedLength() - gap;
}
