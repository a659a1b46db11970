#include "ui/store/PanelScroller.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/lists/ScrollRectNoMultiTouch.h"

using namespace engine;

REGISTER(PanelScroller);

namespace {

// Where the copies of a template go. Each kind of offer has a holder of its own, to which the view can scroll.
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
// The holders of the lines around a section's items, by template
constexpr std::pair<std::string_view, const char*> additionHolders[] = {
    {"CardsRefreshDivider", "CardRefreshHolder"},
    {"CaseBottomDivider", "CaseBottomHolder"},
};
// The holders of the headings, by section
constexpr std::pair<std::string_view, const char*> dividerHolders[] = {
    {"Offers", "SpecialDividerHolder"},
    {"Cards", "CardDividerHolder"},
    {"Cases", "CaseDividerHolder"},
    {"Gold", "GoldDividerHolder"},
    {"Cash", "CashDividerHolder"},
};
constexpr int goldPacksInFirstRow = 3;

const HolderInfo* FindHolderInfo(const SceneObject& item) {
  const std::string_view templateName = std::string_view(item.name).substr(0, item.name.find("(Clone)"));
  const auto found = std::ranges::find(holderInfos, templateName, &HolderInfo::templateName);
  return found == std::end(holderInfos) ? nullptr : found;
}
const char* FindHolder(std::span<const std::pair<std::string_view, const char*>> list, std::string_view name) {
  const auto found = std::ranges::find(list, name, &std::pair<std::string_view, const char*>::first);
  if (found == list.end()) throw std::invalid_argument("the store has no section for " + std::string(name));
  return found->second;
}

}  // namespace

void PanelScroller::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(scroller);
}
void PanelScroller::AtCreation() { UIScreenManager::LanguageChanged.Add<&PanelScroller::ForceRefreshData>(this); }
void PanelScroller::AtDestruction() { UIScreenManager::LanguageChanged.Remove<&PanelScroller::ForceRefreshData>(this); }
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
  if (item->Button())
    pressSubscriptions.push_back(item->Button()->onClick.Add([this, item] {
      if (item) onItemSelectedCallback(item->Data());
    }));
  item->SetData(data);
  layoutChanged = true;
  return item;
}

PanelScroller::Item PanelScroller::AddItem(Item itemTemplate, const ScrollerData& data) {
  const HolderInfo* holderInfo = FindHolderInfo(*itemTemplate->object);
  if (!holderInfo) return Add(itemTemplate, data, FindHolder(additionHolders, itemTemplate->object->name));
  const auto itemCount =
      std::ranges::count_if(items, [&](const Item& item) { return FindHolderInfo(*item->object) == holderInfo; });
  const bool isInSecondGoldRow = holderInfo->templateName == "GoldPack" && itemCount >= goldPacksInFirstRow;
  return Add(itemTemplate, data, isInSecondGoldRow ? "GoldPackTwoHolder" : holderInfo->holder);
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
  std::map<std::string_view, bool> isFilled;
  for (const HolderInfo& holderInfo : holderInfos) {
    const bool hasItem = std::ranges::any_of(items, [&](const Item& item) { return FindHolderInfo(*item->object) == &holderInfo; });
    isFilled[holderInfo.section] |= hasItem;
    if (holderInfo.isOffer) object->FindDescendant(holderInfo.holder)->SetActive(hasItem);
  }
  for (auto& [section, filled] : isFilled) object->FindDescendant(section)->SetActive(filled);
}

// ---- scrolling to an item

void PanelScroller::FocusOnItem(Item item, const FocusOptions& options) {
  if (focusRoutine) focusRoutine->Stop();
  focusRoutine = StartRoutine(Focus(item, options));
}

// Returns the offset to the item's section or, for an offer, to the offer itself.
Vector2 PanelScroller::ScrollOffsetToItem(const BaseScrollerItem& item) const {
  constexpr float headlineHeight = 100;  // units
  const HolderInfo* holderInfo = FindHolderInfo(*item.object);
  const Ref<SceneObject> section = holderInfo ? object->FindDescendant(holderInfo->section) : nullptr;
  const Vector2 sectionOffset = section ? ScrollOffsetTo(*RectOf(section)) : ScrollOffsetTo(*RectOf(item.object->Parent()));
  if (!holderInfo || !holderInfo->isOffer) return sectionOffset;
  const Vector2 offset = ScrollOffsetTo(*RectOf(item.object->Parent()), /*untilVisible=*/true);
  const bool isScrollingBack = offset.x > 0 || offset.y < 0;
  // Scrolling back to the first offer also shows the headline above it.
  if (isScrollingBack) return Distance(offset, sectionOffset) < headlineHeight ? sectionOffset : offset;
  // Doesn't scroll for an offer's margin alone, since the first offer and the headline would lose theirs.
  const bool isAtSectionStart = Distance(sectionOffset, Vector2(0)) < 1;
  return isAtSectionStart && Distance(offset, Vector2(0)) < headlineHeight ? Vector2(0) : offset;
}

Routine PanelScroller::Focus(Item item, FocusOptions options) {
  if (options.waitForSlide) co_await RealSeconds(.5f);
  else co_await EndOfFrame();  // new items are laid out by then
  if (!item) co_return;
  const Vector2 offset = ScrollOffsetToItem(*item);
  scroller->SetNormalizedPosition(scroller->NormalizedPosition());  // a list that was just shown may stand slightly beyond its end
  constexpr float velocityPerUnit = 2;  // initial speed per unit of distance with which the list, slowing down, stops at its target
  scroller->SetVelocity(offset * velocityPerUnit);
  co_await RealSeconds(.5f);
  constexpr float arrivalDistance = 200;  // units from the target, where the item is already visible
  while (glm::length(scroller->Velocity()) > arrivalDistance * velocityPerUnit) co_await NextFrame();
  options.onArrived();
}

// ---- rotation of the device: the list changes its direction, and would return to its beginning

// Returns the first section of which more than the end is visible.
Ref<SceneObject> PanelScroller::FirstVisibleSection() const {
  const RectTransform& viewport = scroller->Viewport();
  for (auto& section : scroller->Content()->object->Children()) {
    const RectTransform& rect = RectOf(*section);
    const Vector2 endPosition =
        viewport.FromScreen(rect.ToScreen()(Vector2(rect.Rect().max.x, rect.Rect().min.y))) - viewport.Rect().min;
    const Vector2 endFraction = endPosition / viewport.Size();
    if (section->IsActive() && (scroller->IsHorizontal() ? endFraction.x : 1 - endFraction.y) > .25f) return section.get();
  }
  return nullptr;
}
void PanelScroller::OnOrientationChanged(bool) {
  if (!visibleSection) return;
  RectTransform& content = *scroller->Content();
  content.SetAnchoredPosition(content.AnchoredPosition() + ScrollOffsetTo(*RectOf(visibleSection)));
}

Vector2 PanelScroller::ScrollOffsetTo(const RectTransform& target, bool untilVisible) const {
  const RectTransform &content = *scroller->Content(), &viewport = scroller->Viewport();
  // Returns the upper left corner and the lower right one, in the space of the viewport.
  const auto start = [&](const RectTransform& rect) {
    return viewport.FromScreen(rect.ToScreen()(Vector2(rect.Rect().min.x, rect.Rect().max.y)));
  };
  const auto end = [&](const RectTransform& rect) {
    return viewport.FromScreen(rect.ToScreen()(Vector2(rect.Rect().max.x, rect.Rect().min.y)));
  };
  constexpr float margin = 32;  // beside or above the target, as at the beginning of the list
  Vector2 offset = start(viewport) - start(target) + Vector2(margin, -margin);
  if (untilVisible) {
    const Vector2 endOffset = end(viewport) - end(target) - Vector2(margin, -margin);
    offset = {
        std::clamp(0.f, offset.x, std::max(offset.x, endOffset.x)), std::clamp(0.f, std::min(offset.y, endOffset.y), offset.y)};
  }
  // Limits the movement to the list's ends.
  const Vector2 toContentStart = start(viewport) - start(content);
  const Vector2 toContentEnd = end(viewport) - end(content);
  if (scroller->IsHorizontal()) return {std::clamp(offset.x, std::min(toContentEnd.x, 0.f), std::max(toContentStart.x, 0.f)), 0};
  return {0, std::clamp(offset.y, std::min(toContentStart.y, 0.f), std::max(toContentEnd.y, 0.f))};
}
