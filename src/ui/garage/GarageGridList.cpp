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

void GarageGridSection::PlaceAlong(RectTransform& rect, float at) const {
  if (IsPortrait()) rect.SetAnchoredPosition({0, -at});
  else rect.SetAnchoredPosition({at, 0});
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
    return text->GetCopySplit(0, false) + " " +
        DCopy::GetVars(text->GetCopySplit(1, false), Data()->CarList.at(0)->userUnlockLevel);
  }
  const UserGarageData& garage = Storage::User().GarageData();
  int owned = 0, lent = 0;
  for (Row<DCar> car : Data()->CarList)
    if (const auto own = garage.GetTypeOfCarFromGarage(car, true)) ++(own->IsSpecialCar() ? lent : owned);
  return UICopy::Garage_YourCollection()->Vars(owned, int(Data()->CarList.size()) - lent);
}

float GarageGridSectionView::HeaderRoom() const { return HasHeader() ? m_HeaderView->Size()[list->Along()] + list->Spacing() : 0; }

void GarageGridSectionView::UpdateDimensionsAndLayout(float newStart) {
  start = newStart;
  Clear();
  const int along = list->Along(), aside = 1 - along;
  const float gap = list->Spacing(), room = list->Breadth();
  itemSize = list->ItemSize();
  across = std::max(1, int((room + gap) / (itemSize[aside] + gap)));
  step = itemSize[along] + gap;
  itemSize[aside] = (room - gap * float(across - 1)) / float(across);
  const int lines = (int(items.size()) + across - 1) / across;
  length = HeaderRoom() + float(lines) * step - gap;
  OnViewScrolled();
}

void GarageGridSectionView::Clear() {
  for (auto& [index, view] : std::exchange(views, {})) list->GridItemViewPool().Release(view);
}

void GarageGridSectionView::OnViewScrolled() {
  const float first = start + HeaderRoom();
  const float from = list->Scrolled() - first, to = from + list->ViewLength();
  const int begin = std::max(0, int(std::floor(from / step))) * across;
  const int end = std::min(int(items.size()), std::max(0, int(std::ceil(to / step))) * across);
  std::erase_if(views, [&](auto& entry) {
    const bool isOut = entry.first < begin || entry.first >= end;
    if (isOut) list->GridItemViewPool().Release(entry.second);
    return isOut;
  });
  for (int i = begin; i < end; ++i)
    if (!views.contains(i)) ShowItem(i);
  UpdateHeader();
}

int GarageGridSectionView::FirstInSight(float scrolled) const {
  const int first = std::max(0, int(std::round((scrolled + list->HeldLength() - start) / step))) * across;
  return first < int(items.size()) ? first : -1;
}
float GarageGridSectionView::ScrolledTo(int item) const {
  const float gap = HasHeader() ? 0 : list->Spacing();  // distance to the strip at the edge
  return start + float(item / across) * step - list->HeldLength() - gap;
}

void GarageGridSectionView::ShowItem(int index) {
  const Ref<GarageGridItemView> view = list->GridItemViewPool().Acquire();
  views[index] = view;
  const int along = list->Along();
  Vector2 at(0);
  at[along] = start + HeaderRoom() + float(index / across) * step;
  at[1 - along] = float(index % across) * (itemSize[1 - along] + list->Spacing());
  const Vector2 middle = at + itemSize / 2.f;  // the centre, towards which it shrinks when pressed
  view->RectTransform()->SetPlace({{0, 1}, {0, 1}, {.5f, .5f}, {middle.x, -middle.y}, itemSize});
  view->Bind(items[size_t(index)]);
  view->ShowAsRecommended(list->IsRecommended(view->CarData()));
  view->OnClickHandler = list->ItemClicked;
}

void GarageGridSectionView::UpdateHeader() {
  m_HeaderView->object->SetActive(HasHeader());
  PlaceAlong(*m_HeaderView,
      Clamp(list->Scrolled() + list->HeldLength(), start, std::max(start, start + length - m_HeaderView->Size()[list->Along()])));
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

float GarageGridList::Scrolled() const {
  const Vector2 at = m_ContentContainer->AnchoredPosition();
  return IsPortrait() ? at.y : -at.x;
}

void GarageGridList::RefreshList(const Models& models, std::vector<Row<DCar>> recommended) {
  pool.SetUp(m_GridItemPrefab, m_ItemContainer);
  recommendedCars = std::move(recommended);
  heldLength = 0;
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
  const bool isPortrait = lastPortrait = IsPortrait();
  lastSize = rect.Size();
  m_ScrollRect->SetAxes(!isPortrait, isPortrait);
  float at = 0;
  for (auto& section : mSections) {
    section->UpdateDimensionsAndLayout(at);
    at += section->Length() + m_Spacing;
  }
  m_ContentContainer->SetPlace({{0, 1}, {0, 1}, {0, 1}, m_ContentContainer->AnchoredPosition(),
      isPortrait ? Vector2(rect.Width(), at) : Vector2(at, rect.Height())});
}

void GarageGridList::SetCollectionText(const std::string& text) {
  if (const auto label = object->Parent()->Get<GarageCollectionTextLandscape>(Reach::Below, true)) label->SetText(text);
}

void GarageGridList::ScrollTo(float along, float duration) {
  StopScrolling();
  Tween::AnchorMove(m_ContentContainer, IsPortrait() ? Vector2(0, along) : Vector2(-along, 0), duration)->SetUnscaled();
}

void GarageGridList::AtEnable() { Canvas::LaidOut.Add<&GarageGridList::Follow>(this); }
void GarageGridList::AtDisable() { Canvas::LaidOut.Remove<&GarageGridList::Follow>(this); }
void GarageGridList::Follow() {
  if (mSections.empty()) return;
  const bool isNewShape = lastPortrait != IsPortrait() || lastSize != rect.Size();
  if (isNewShape) {
    BeforeNewShape();
    UpdateLayoutInPlace();
  }
  if (std::exchange(lastScrolled, Scrolled()) != Scrolled() || isNewShape)
    for (auto& section : mSections) section->OnViewScrolled();
  if (isNewShape) AfterNewShape();
}

void GarageGridList::UpdateLayoutInPlace() {
  if (lastScrolled != kept.scrolled) {  // the player has scrolled since the last layout
    kept = {};
    for (size_t i = 0; kept.item < 0 && i < mSections.size(); ++i) kept = {mSections[i], mSections[i]->FirstInSight(lastScrolled)};
  }
  StopScrolling();
  m_ContentContainer->SetAnchoredPosition({0, 0});
  UpdateDimensionsAndLayout();
  if (lastScrolled <= 0 || !kept.section || kept.item < 0) return;
  const float end = std::max(0.f, m_ContentContainer->Size()[Along()] - ViewLength());
  kept.scrolled = Clamp(kept.section->ScrolledTo(kept.item), 0.f, end);
  m_ContentContainer->SetAnchoredPosition(IsPortrait() ? Vector2(0, kept.scrolled) : Vector2(-kept.scrolled, 0));
}
