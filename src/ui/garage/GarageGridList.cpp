#include "ui/garage/GarageGridList.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Canvas.h"
#include "game/data/sheets/ui/Copy/Garage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "toolkit/assets/Assets.h"

using namespace engine;

REGISTER(GarageCollectionTextLandscape);
REGISTER(GarageGridSectionView);
REGISTER(GarageGridList);

void GarageGridSection::SetPositionAlongAxis(RectTransform& rect, float position) const {
  if (IsPortrait()) rect.SetAnchoredPosition({0, -position});
  else rect.SetAnchoredPosition({position, 0});
}

// ---- cars

void GarageGridSectionView::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_HeaderView);
  FIELD(m_HeaderText);
  FIELD(tellsLevel);
}

void GarageGridSectionView::OnBinding(Shared<GarageGridSectionModel> model) {
  items.clear();
  for (Row<DCar> car : model->CarList) {
    items.push_back(MakeShared<GarageGridItemModel>());
    static_cast<GarageCarOverrides&>(*items.back()) = model->GetCarOverrides(car);
    items.back()->CarData = car;
  }
  m_HeaderText->SetText(HeaderText());
  if (!tellsLevel) list->SetCollectionText(HeaderText());
}

std::string GarageGridSectionView::HeaderText() const {
  if (tellsLevel) {
    const Row<DCopy> text = UICopy::Garage_Card_UnlockAtLevel();
    return text->NameSplit() + " " + DCopy::GetVars(text->DescriptionSplit(), Data()->CarList.at(0)->userUnlockLevel);
  }
  const UserGarageData& garage = Storage::User().GarageData();
  int owned = 0, onLoan = 0;
  for (Row<DCar> car : Data()->CarList)
    if (const auto userCar = garage.GetTypeOfCarFromGarage(car, LoanedCars::Include)) ++(userCar->IsSpecialCar() ? onLoan : owned);
  return UICopy::Garage_YourCollection()->Vars(owned, int(Data()->CarList.size()) - onLoan);
}

float GarageGridSectionView::HeaderLength() const {
  return HasHeader() ? m_HeaderView->Size()[list->ScrollAxis()] + list->Spacing() : 0;
}

void GarageGridSectionView::UpdateDimensionsAndLayout(float newStart) {
  start = newStart;
  Clear();
  const int scrollAxis = list->ScrollAxis(), crossAxis = 1 - scrollAxis;
  const float spacing = list->Spacing(), breadth = list->ViewBreadth();
  itemSize = list->ItemSize();
  itemsPerLine = std::max(1, int((breadth + spacing) / (itemSize[crossAxis] + spacing)));
  lineSpacing = itemSize[scrollAxis] + spacing;
  itemSize[crossAxis] = (breadth - spacing * float(itemsPerLine - 1)) / float(itemsPerLine);  // fills the line
  const int lines = (int(items.size()) + itemsPerLine - 1) / itemsPerLine;
  length = HeaderLength() + float(lines) * lineSpacing - spacing;
  OnViewScrolled();
}

void GarageGridSectionView::Clear() {
  for (auto& [index, view] : std::exchange(views, {})) list->GridItemViewPool().Release(view);
}

void GarageGridSectionView::OnViewScrolled() {
  const float viewStart = list->ScrollOffset() - (start + HeaderLength());  // from the first line of cars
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

int GarageGridSectionView::FirstVisibleItem(float scrollOffset) const {
  const int line = std::max(0, int(std::round((scrollOffset + list->PinnedLength() - start) / lineSpacing)));
  const int item = line * itemsPerLine;
  return item < int(items.size()) ? item : -1;
}
float GarageGridSectionView::ScrollOffsetOf(int item) const {
  const float gap = HasHeader() ? 0 : list->Spacing();  // distance to the strip at the edge
  return start + float(item / itemsPerLine) * lineSpacing - list->PinnedLength() - gap;
}

void GarageGridSectionView::ShowItem(int index) {
  const Ref<GarageGridItemView> view = list->GridItemViewPool().Acquire();
  views[index] = view;
  const int scrollAxis = list->ScrollAxis();
  Vector2 corner(0);
  corner[scrollAxis] = start + HeaderLength() + float(index / itemsPerLine) * lineSpacing;
  corner[1 - scrollAxis] = float(index % itemsPerLine) * (itemSize[1 - scrollAxis] + list->Spacing());
  const Vector2 centre = corner + itemSize / 2.f;  // the pivot, since a pressed item shrinks towards it
  view->RectTransform()->SetPlace({.anchorMin = {0, 1}, .anchorMax = {0, 1}, .position = {centre.x, -centre.y}, .size = itemSize});
  view->Bind(items[size_t(index)]);
  view->ShowAsRecommended(list->IsRecommended(view->CarData()));
  view->OnClickHandler = list->ItemClicked;
}

void GarageGridSectionView::UpdateHeader() {
  m_HeaderView->object->SetActive(HasHeader());
  const float viewEdge = list->ScrollOffset() + list->PinnedLength();
  const float lastPosition = std::max(start, start + length - m_HeaderView->Size()[list->ScrollAxis()]);
  SetPositionAlongAxis(*m_HeaderView, Clamp(viewEdge, start, lastPosition));
}

// ---- the list

void GarageGridList::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_ScrollRect);
  FIELD(m_ContentContainer);
  FIELD(m_ItemContainer);
  FIELD(m_GridItemPrefab);
  FIELD(m_ItemSizePortrait);
  FIELD(m_ItemSizeLandscape);
  FIELD(m_Spacing);
}

float GarageGridList::ScrollOffset() const {
  const Vector2 position = m_ContentContainer->AnchoredPosition();
  return IsPortrait() ? position.y : -position.x;
}

void GarageGridList::RefreshList(const Models& models, std::vector<Row<DCar>> recommended) {
  pool.SetUp(m_GridItemPrefab, m_ItemContainer);
  recommendedCars = std::move(recommended);
  pinnedLength = 0;
  SetCollectionText("");
  for (auto& section : std::exchange(mSections, {})) {
    section->Clear();
    section->object->Destroy();
  }
  for (auto& model : models) {
    const Ref<GarageGridSection> section =
        Assets::LoadAndInstantiate<GarageGridSection>(model->ViewPrefab, m_ContentContainer->object);
    if (!section) continue;
    section->list = this;
    section->Bind(model);
    mSections.push_back(section);
  }
  StopScrolling();
  m_ContentContainer->SetAnchoredPosition({0, 0});
  UpdateDimensionsAndLayout();
}

void GarageGridList::UpdateDimensionsAndLayout() {
  if (mSections.empty()) return;
  const bool isPortrait = IsPortrait();
  lastLayout = {isPortrait, rect.Size()};
  m_ScrollRect->SetAxes(!isPortrait, isPortrait);
  float end = 0;
  for (auto& section : mSections) {
    section->UpdateDimensionsAndLayout(end);
    end += section->Length() + m_Spacing;
  }
  m_ContentContainer->SetPlace({.anchorMin = {0, 1},
      .anchorMax = {0, 1},
      .pivot = {0, 1},
      .position = m_ContentContainer->AnchoredPosition(),
      .size = isPortrait ? Vector2(rect.Width(), end) : Vector2(end, rect.Height())});
}

void GarageGridList::SetCollectionText(const std::string& text) {
  if (const auto label = object->Parent()->Get<GarageCollectionTextLandscape>(Scope::Descendants, Inactive::Include))
    label->SetText(text);
}

void GarageGridList::ScrollTo(float scrollOffset, float duration) {
  StopScrolling();
  Tween::AnchorMove(m_ContentContainer, IsPortrait() ? Vector2(0, scrollOffset) : Vector2(-scrollOffset, 0), duration)
      ->SetUnscaled();
}

void GarageGridList::AtEnable() { Canvas::LaidOut.Add<&GarageGridList::OnLaidOut>(this); }
void GarageGridList::AtDisable() { Canvas::LaidOut.Remove<&GarageGridList::OnLaidOut>(this); }
void GarageGridList::OnLaidOut() {
  if (mSections.empty()) return;
  const bool needsRelayout = lastLayout.isPortrait != IsPortrait() || lastLayout.size != rect.Size();
  if (needsRelayout) {
    BeforeRelayout();
    UpdateLayoutInPlace();
  }
  const bool hasScrolled = lastScrollOffset != ScrollOffset();
  lastScrollOffset = ScrollOffset();
  if (hasScrolled || needsRelayout)
    for (auto& section : mSections) section->OnViewScrolled();
  if (needsRelayout) AfterRelayout();
}

void GarageGridList::UpdateLayoutInPlace() {
  if (lastScrollOffset != anchor.scrollOffset) {  // the player has scrolled since the last layout
    anchor = {};
    for (auto& section : mSections) {
      anchor = {section, section->FirstVisibleItem(lastScrollOffset)};
      if (anchor.item >= 0) break;
    }
  }
  StopScrolling();
  m_ContentContainer->SetAnchoredPosition({0, 0});
  UpdateDimensionsAndLayout();
  if (lastScrollOffset <= 0 || !anchor.section || anchor.item < 0) return;
  const float end = std::max(0.f, m_ContentContainer->Size()[ScrollAxis()] - ViewLength());
  anchor.scrollOffset = Clamp(anchor.section->ScrollOffsetOf(anchor.item), 0.f, end);
  m_ContentContainer->SetAnchoredPosition(IsPortrait() ? Vector2(0, anchor.scrollOffset) : Vector2(-anchor.scrollOffset, 0));
}
