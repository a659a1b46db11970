#include "ui/garage/GarageGridList.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Canvas.h"
#include "toolkit/assets/Assets.h"

using namespace engine;

// Marks the label beside the popup's title, so that SetCollectionText can find it. The label is only visible in landscape.
class GarageCollectionTextLandscape : public Component {
 public:
  void SetText(const std::string& text) { object->Get<TextLabel>()->SetText(text); }
};

REGISTER(GarageCollectionTextLandscape);
REGISTER(GarageGridList);

void GarageGridList::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_ScrollRect);
  FIELD(m_ContentContainer);
  FIELD(m_ItemContainer);
  FIELD(m_ItemSizePortrait);
  FIELD(m_ItemSizeLandscape);
}

// ---- scrolling

float GarageGridList::ScrollOffset() const {
  const Vector2 position = m_ContentContainer->AnchoredPosition();
  return IsPortrait() ? position.y : -position.x;
}

// Returns the position of the content at which the list is scrolled by this distance.
static Vector2 ContentPosition(float scrollOffset) { return IsPortrait() ? Vector2(0, scrollOffset) : Vector2(-scrollOffset, 0); }

void GarageGridList::SetScrollOffset(float to) { m_ContentContainer->SetAnchoredPosition(ContentPosition(to)); }

void GarageGridList::ScrollTo(float scrollOffset, float duration) {
  StopScrolling();
  Tween::AnchorMove(m_ContentContainer, ContentPosition(scrollOffset), duration)->SetUnscaled();
}

// ---- contents

void GarageGridList::RefreshList(const Models& models, std::vector<Row<DCar>> recommended) {
  for (auto& section : mSections) {
    section->Clear();
    section->object->Destroy();
  }
  mSections.clear();
  anchor = {};
  pinnedLength = 0;  // GarageGridObjective sets the length again, if the new list has a strip
  SetCollectionText("");

  pool.SetContainer(m_ItemContainer);
  recommendedCars = std::move(recommended);
  for (auto& model : models) {
    const Ref<GarageGridSection> section =
        Assets::LoadAndInstantiate<GarageGridSection>(model->ViewPrefab, m_ContentContainer->object);
    if (!section) continue;
    section->Init(this, model);
    mSections.push_back(section);
  }

  StopScrolling();
  SetScrollOffset(0);
  UpdateDimensionsAndLayout();
}

// The label isn't a child of the list, but of the popup.
void GarageGridList::SetCollectionText(const std::string& text) {
  if (const auto label = object->Parent()->Get<GarageCollectionTextLandscape>(Scope::Descendants, Inactive::Include))
    label->SetText(text);
}

// ---- layout

void GarageGridList::UpdateDimensionsAndLayout() {
  if (mSections.empty()) return;
  const bool isPortrait = IsPortrait();
  lastLayout = {isPortrait, rect.Size()};
  m_ScrollRect->SetAxes(!isPortrait, isPortrait);
  float end = 0;
  for (auto& section : mSections) {
    section->UpdateDimensionsAndLayout(end);
    end += section->Length() + Spacing;
  }
  m_ContentContainer->SetPlace({.anchorMin = {0, 1},
      .anchorMax = {0, 1},
      .pivot = {0, 1},
      .position = m_ContentContainer->AnchoredPosition(),
      .size = isPortrait ? Vector2(rect.Width(), end) : Vector2(end, rect.Height())});
}

void GarageGridList::AtEnable() { Canvas::laidOut.Add<&GarageGridList::OnLaidOut>(this); }
void GarageGridList::AtDisable() { Canvas::laidOut.Remove<&GarageGridList::OnLaidOut>(this); }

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
  const bool hasScrolledSinceLastLayout = lastScrollOffset != anchor.offsetAfterLayout;
  if (hasScrolledSinceLastLayout) anchor = FindAnchor();

  StopScrolling();
  SetScrollOffset(0);  // resets both axes, since the list may scroll along the other axis now
  UpdateDimensionsAndLayout();

  const bool wasAtBeginning = lastScrollOffset <= 0;
  if (wasAtBeginning || !anchor.item) return;
  const float end = std::max(0.f, m_ContentContainer->Size()[ScrollAxis()] - ViewLength());
  anchor.offsetAfterLayout = Clamp(anchor.section->ScrollOffsetOf(*anchor.item), 0.f, end);
  SetScrollOffset(anchor.offsetAfterLayout);
}

// Returns the first car that was visible before the new layout.
GarageGridList::Anchor GarageGridList::FindAnchor() const {
  for (auto& section : mSections)
    if (const std::optional<int> item = section->FirstVisibleItem(lastScrollOffset)) return {.section = section, .item = item};
  return {};
}
