#include "ui/store/PanelScroller.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/lists/ScrollRectNoMultiTouch.h"

using namespace engine;

REGISTER(PanelScroller);

namespace {

// The store's items are copies of templates. This tells for each template into which object of assets/templates/store/tab.json its
// copies go (the holder), and which object is the section around it. Each kind of offer has a holder of its own, to which the view
// can scroll.
struct HolderInfo {
  std::string_view templateName;
  const char* holder;
  const char* section;
  bool isOffer = false;
};
constexpr HolderInfo Offer(std::string_view templateName, const char* holder) {
  return {templateName, holder, "SpecialGroupHolder", /*isOffer=*/true};
}
constexpr HolderInfo holderInfos[] = {
    Offer("OfferPackHero", "SpecialOfferHero"),
    Offer("OfferPackVersus", "SpecialOfferVerses"),
    Offer("OfferPackCommon", "SpecialOfferCommon"),
    Offer("OfferPackBundle", "SpecialOfferBundle"),
    Offer("OfferPackChainVorlan", "SpecialOfferChainVorlan"),
    Offer("OfferPackChainDresk", "SpecialOfferChainDresk"),
    Offer("OfferPackChainGold", "SpecialOfferChainGold"),
    {"StoreCard", "StoreCardHolder", "Cards"},
    {"StoreCase", "StoreCaseHolder", "Cases"},
    {"GoldPack", "GoldPackHolder", "Gold"},
    {"CashPack", "CashPackHolder", "Cash"},
    {"RemoveAds", "Generic", "GenericGroup"},
};
// Templates that stand beside the heading of a section or below its items, and their holders
constexpr std::pair<std::string_view, const char*> additionHolders[] = {
    {"CardsRefreshDivider", "CardRefreshHolder"},
    {"CaseBottomDivider", "CaseBottomHolder"},
};
// The holders of the headings, by the names that HomeStoreModule gives to the sections
constexpr std::pair<std::string_view, const char*> dividerHolders[] = {
    {"Offers", "SpecialDividerHolder"},
    {"Cards", "CardDividerHolder"},
    {"Cases", "CaseDividerHolder"},
    {"Gold", "GoldDividerHolder"},
    {"Cash", "CashDividerHolder"},
};
// The first packs of gold go into GoldDividerHolder, and all others into a second holder.
constexpr int goldPacksInFirstRow = 3;
constexpr const char* secondGoldHolder = "GoldPackTwoHolder";

// Returns the holder of an item, which is a template or a copy of one. Null for headings and additions.
const HolderInfo* FindHolderInfo(const SceneObject& item) {
  const std::string_view templateName = std::string_view(item.name).substr(0, item.name.find("(Clone)"));
  const auto found = std::ranges::find(holderInfos, templateName, &HolderInfo::templateName);
  return found == std::end(holderInfos) ? nullptr : found;
}
// list: additionHolders for the name of a template, dividerHolders for that of a section.
const char* FindHolder(std::span<const std::pair<std::string_view, const char*>> list, std::string_view name) {
  const auto found = std::ranges::find(list, name, &std::pair<std::string_view, const char*>::first);
  if (found == list.end()) throw std::invalid_argument("the store has no place for " + std::string(name));
  return found->second;
}

}  // namespace

void PanelScroller::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(scroller);
}
void PanelScroller::AtCreation() { UIScreenManager::LanguageChanged.Add<&PanelScroller::ForceRefreshData>(this); }
void PanelScroller::AtEnable() { ResponsiveOrientationTrigger::OnChanged.Add<&PanelScroller::OnOrientationChanged>(this); }
void PanelScroller::AtDisable() { ResponsiveOrientationTrigger::OnChanged.Remove<&PanelScroller::OnOrientationChanged>(this); }
void PanelScroller::AfterFrame() {
  if (layoutChanged) UpdateLayout();
  visibleSection = FirstVisibleSection();
}

// ---- entries

PanelScroller::Item PanelScroller::Add(Item itemTemplate, const ScrollerData& data, const std::string& holder) {
  const Item item = itemTemplate->object->Copy(object->FindDescendant(holder))->Get<BaseScrollerItem>();
  items.push_back(item);
  const auto onPress = [this, item] {
    if (item) onItemSelectedCallback(item->Data());
  };
  if (item->Button()) pressSubscriptions.push_back(item->Button()->onClick.Add(onPress));
  item->SetData(data);
  layoutChanged = true;
  return item;
}

PanelScroller::Item PanelScroller::AddItem(Item itemTemplate, const ScrollerData& data) {
  const HolderInfo* holderInfo = FindHolderInfo(*itemTemplate->object);
  if (!holderInfo) return Add(itemTemplate, data, FindHolder(additionHolders, itemTemplate->object->name));
  const auto isSameKind = [&](const Item& item) { return FindHolderInfo(*item->object) == holderInfo; };
  const bool isGoldPack = holderInfo->templateName == "GoldPack";
  const bool isInSecondRow = isGoldPack && std::ranges::count_if(items, isSameKind) >= goldPacksInFirstRow;
  return Add(itemTemplate, data, isInSecondRow ? secondGoldHolder : holderInfo->holder);
}
PanelScroller::Item PanelScroller::AddDivider(const std::string& section, Item itemTemplate, const ScrollerData& title) {
  return Add(itemTemplate, title, FindHolder(dividerHolders, section));
}

PanelScroller::Item PanelScroller::GetItem(const ScrollerData& data) const {
  const auto found = std::ranges::find_if(items, [&](const Item& item) { return item->Data() == data; });
  return data && found != items.end() ? *found : nullptr;
}
void PanelScroller::RemoveItem(const ScrollerData& data) {
  const Item item = GetItem(data);
  if (!item) return;
  std::erase(items, item);
  item->object->Destroy();
  layoutChanged = true;
}
void PanelScroller::ForceRefreshData() {
  for (const Item& item : std::vector(items))
    if (item) item->ForceRefreshData();
}

void PanelScroller::UpdateLayout() {
  layoutChanged = false;
  std::map<std::string_view, bool> isSectionFilled;
  for (const HolderInfo& holderInfo : holderInfos) {
    const auto isInHolder = [&](const Item& item) { return FindHolderInfo(*item->object) == &holderInfo; };
    const bool hasItem = std::ranges::any_of(items, isInHolder);
    if (hasItem) isSectionFilled[holderInfo.section] = true;
    if (holderInfo.isOffer) object->FindDescendant(holderInfo.holder)->SetActive(hasItem);
  }
  for (const HolderInfo& holderInfo : holderInfos)
    object->FindDescendant(holderInfo.section)->SetActive(isSectionFilled[holderInfo.section]);
}

// ---- scrolling to an item

void PanelScroller::FocusOnItem(Item item, const FocusOptions& options) {
  if (focusRoutine) focusRoutine->Stop();
  focusRoutine = StartRoutine(Focus(item, options));
}

Routine PanelScroller::Focus(Item item, FocusOptions options) {
  constexpr float slideDuration = .5f, minScrollDuration = .5f;  // s
  if (options.waitForSlide) co_await RealSeconds(slideDuration);
  else co_await EndOfFrame();  // new items are laid out by then
  if (!item) co_return;
  const float offset = ScrollOffsetToItem(*item);
  // Moves the list back into its limits: a list that was just shown may be scrolled slightly beyond its end.
  scroller->SetNormalizedPosition(scroller->NormalizedPosition());
  constexpr float velocityPerUnit = 2;  // because of its friction, the list has to start at 2 d units per s to glide for d units
  scroller->SetVelocity(AlongList(offset * velocityPerUnit));
  co_await RealSeconds(minScrollDuration);
  constexpr float arrivalDistance = 200;  // units from the target, where the item is already visible
  while (glm::length(scroller->Velocity()) > arrivalDistance * velocityPerUnit) co_await NextFrame();
  options.onArrived();
}

// Returns how far the list has to scroll back (below 0: forwards) to the item's section or, for an offer, only until the offer
// itself is visible.
float PanelScroller::ScrollOffsetToItem(const BaseScrollerItem& item) const {
  constexpr float headlineHeight = 100;  // units
  const HolderInfo* holderInfo = FindHolderInfo(*item.object);
  const Ref<SceneObject> section = holderInfo ? object->FindDescendant(holderInfo->section) : item.object->Parent();
  const float sectionOffset = ScrollOffsetTo(*RectOf(section));
  const bool isOffer = holderInfo && holderInfo->isOffer;
  if (!isOffer) return sectionOffset;

  const float offset = ScrollOffsetTo(*RectOf(item.object->Parent()), ScrollTo::FullyVisible);
  const bool isScrollingBack = offset > 0;
  if (isScrollingBack) {  // when scrolling back to the first offer, also show the headline above it
    const bool isFirstOffer = std::abs(offset - sectionOffset) < headlineHeight;
    return isFirstOffer ? sectionOffset : offset;
  }
  // If the section's start is in view and only a few units of the offer are hidden, the list stays: scrolling would cut off the
  // headline.
  const bool isAtSectionStart = std::abs(sectionOffset) < 1;
  const bool isNearlyVisible = std::abs(offset) < headlineHeight;
  return isAtSectionStart && isNearlyVisible ? 0 : offset;
}

// ---- positions along the list

PanelScroller::Span PanelScroller::SpanOf(const RectTransform& rect) const {
  const RectTransform& viewport = scroller->Viewport();
  const Box box = rect.Rect();
  const Vector2 upperLeft = viewport.FromScreen(rect.ToScreen()(Vector2(box.min.x, box.max.y)));
  const Vector2 lowerRight = viewport.FromScreen(rect.ToScreen()(Vector2(box.max.x, box.min.y)));
  return scroller->IsHorizontal() ? Span{upperLeft.x, lowerRight.x} : Span{-upperLeft.y, -lowerRight.y};
}
Vector2 PanelScroller::AlongList(float distance) const {
  return scroller->IsHorizontal() ? Vector2(distance, 0) : Vector2(0, -distance);
}

float PanelScroller::ScrollOffsetTo(const RectTransform& target, ScrollTo place) const {
  constexpr float margin = 32;  // free space before and after the target in units, as at the beginning of the list
  const Span view = SpanOf(scroller->Viewport()), content = SpanOf(*scroller->Content()), aim = SpanOf(target);
  const float toStart = view.start - aim.start + margin;  // scroll distance that brings the target to the start of the view
  const float toEnd = view.end - aim.end - margin;        // scroll distance that brings the target to the end of the view
  // If the target is already visible, 0 lies between both distances, and the list doesn't scroll.
  const float offset = place == ScrollTo::Start ? toStart : std::clamp(0.f, toStart, std::max(toStart, toEnd));
  const float toContentStart = std::max(view.start - content.start, 0.f);
  const float toContentEnd = std::min(view.end - content.end, 0.f);
  return std::clamp(offset, toContentEnd, toContentStart);
}

// ---- rotation of the device: the list changes its direction, and would return to its beginning

// Returns the first section of which more than the end is visible.
Ref<SceneObject> PanelScroller::FirstVisibleSection() const {
  constexpr float minVisiblePart = .25f;  // a section counts as visible if it reaches over more than this share of the view
  const Span view = SpanOf(scroller->Viewport());
  for (auto& section : scroller->Content()->object->Children()) {
    const float visibleLength = SpanOf(RectOf(*section)).end - view.start;
    if (section->IsActive() && visibleLength > minVisiblePart * (view.end - view.start)) return section.get();
  }
  return nullptr;
}
void PanelScroller::OnOrientationChanged(bool) {
  if (!visibleSection) return;
  RectTransform& content = *scroller->Content();
  content.SetAnchoredPosition(content.AnchoredPosition() + AlongList(ScrollOffsetTo(*RectOf(visibleSection))));
}
