#include "ui/store/PanelScroller.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/lists/LoopScroller.h"

using namespace engine;

REGISTER(PanelScroller);

namespace {

// Where the copies of a template go. Each kind of offer has a holder of its own, to which the view can scroll.
struct Shelf {
  std::string_view kind;
  const char *holder, *section;
  bool isOffer = false;
};
constexpr Shelf shelves[] = {{"OfferPackHero", "SpecialOfferHero", "SpecialGroupHolder", true},
    {"OfferPackVersus", "SpecialOfferVerses", "SpecialGroupHolder", true},
    {"OfferPackCommon", "SpecialOfferCommon", "SpecialGroupHolder", true},
    {"OfferPackBundle", "SpecialOfferBundle", "SpecialGroupHolder", true},
    {"OfferPackChainVorlan", "SpecialOfferChainVorlan", "SpecialGroupHolder", true},
    {"OfferPackChainDresk", "SpecialOfferChainDresk", "SpecialGroupHolder", true},
    {"OfferPackChainGold", "SpecialOfferChainGold", "SpecialGroupHolder", true}, {"StoreCard", "StoreCardHolder", "Cards"},
    {"StoreCase", "StoreCaseHolder", "Cases"}, {"GoldPack", "GoldPackHolder", "Gold"}, {"CashPack", "CashPackHolder", "Cash"},
    {"RemoveAds", "Generic", "GenericGroup"}};
constexpr std::pair<std::string_view, const char*> additions[] = {
    {"CardsRefreshDivider", "CardRefreshHolder"}, {"CaseBottomDivider", "CaseBottomHolder"}};
constexpr std::pair<std::string_view, const char*> titles[] = {{"Offers", "SpecialDividerHolder"}, {"Cards", "CardDividerHolder"},
    {"Cases", "CaseDividerHolder"}, {"Gold", "GoldDividerHolder"}, {"Cash", "CashDividerHolder"}};
constexpr int goldPacksInFirstRow = 3;

const Shelf* ShelfOf(const SceneObject& item) {
  const std::string_view kind = std::string_view(item.name).substr(0, item.name.find("(Clone)"));
  const auto found = std::ranges::find(shelves, kind, &Shelf::kind);
  return found == std::end(shelves) ? nullptr : found;
}
const char* HolderIn(std::span<const std::pair<std::string_view, const char*>> list, std::string_view name) {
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
void PanelScroller::AtDestruction() { UIScreenManager::LanguageChanged.Remove<&PanelScroller::ForceRefreshData>(this); }
void PanelScroller::AtEnable() { ResponsiveOrientationTrigger::OnChanged.Add<&PanelScroller::OnTurned>(this); }
void PanelScroller::AtDisable() { ResponsiveOrientationTrigger::OnChanged.Remove<&PanelScroller::OnTurned>(this); }
void PanelScroller::AfterFrame() {
  if (layoutChanged) UpdateLayout();
  inSight = SectionInSight();
}

// ---- entries

PanelScroller::Item PanelScroller::Add(Item itemTemplate, const ScrollerData& data, const std::string& holder) {
  const Item item = itemTemplate->object->Copy(object->Nearest(holder))->Get<BaseScrollerItem>();
  items.push_back(item);
  if (item->Button())
    presses.push_back(item->Button()->onClick.Add([this, item] {
      if (item) onItemSelectedCallback(item->Data());
    }));
  item->SetData(data);
  layoutChanged = true;
  return item;
}

PanelScroller::Item PanelScroller::AddItem(Item itemTemplate, const ScrollerData& data) {
  const Shelf* shelf = ShelfOf(*itemTemplate->object);
  const bool isFurtherGold = shelf && shelf->kind == "GoldPack" &&
      std::ranges::count_if(items, [&](const Item& item) { return ShelfOf(*item->object) == shelf; }) >= goldPacksInFirstRow;
  return Add(itemTemplate, data,
      isFurtherGold ? "GoldPackTwoHolder"
          : shelf   ? shelf->holder
                    : HolderIn(additions, itemTemplate->object->name));
}
PanelScroller::Item PanelScroller::AddDivider(const std::string& section, Item itemTemplate, const ScrollerData& title) {
  return Add(itemTemplate, title, HolderIn(titles, section));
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
  for (const Shelf& shelf : shelves) {
    const bool hasItem = std::ranges::any_of(items, [&](const Item& item) { return ShelfOf(*item->object) == &shelf; });
    isFilled[shelf.section] |= hasItem;
    if (shelf.isOffer) object->Nearest(shelf.holder)->SetActive(hasItem);
  }
  for (auto& [section, filled] : isFilled) object->Nearest(section)->SetActive(filled);
}

// ---- scrolling to an item

void PanelScroller::FocusOnItem(Item item, bool waitForSlide, const Callback<>& arrived) {
  if (focusing) focusing->Stop();
  focusing = StartRoutine(Focus(item, waitForSlide, arrived));
}

Routine PanelScroller::Focus(Item item, bool waitForSlide, Callback<> arrived) {
  if (waitForSlide) co_await RealSeconds(.5f);
  else co_await EndOfFrame();  // new items are laid out by then
  if (!item) co_return;
  const Shelf* shelf = ShelfOf(*item->object);
  const Ref<SceneObject> section = shelf ? object->Nearest(shelf->section) : nullptr;
  const bool isOffer = shelf && shelf->isOffer;
  Vector2 way = ScrollOffsetTo(*RectOf(section && !isOffer ? section : item->object->Parent()), isOffer);
  constexpr float headline = 100;  // units; scrolling back to the first offer also shows the headline above it
  const bool isBack = way.x > 0 || way.y < 0;
  const Vector2 toSection = section ? ScrollOffsetTo(*RectOf(section), false) : way;
  if (isBack && Distance(way, toSection) < headline) way = toSection;
  // Doesn't scroll for an offer's margin alone, since the first offer and the headline would lose theirs.
  if (isOffer && !isBack && Distance(toSection, Vector2(0)) < 1 && Distance(way, Vector2(0)) < headline) way = Vector2(0);
  scroller->SetNormalizedPosition(scroller->NormalizedPosition());  // a list that was just shown may stand slightly beyond its end
  constexpr float velocity = 2;  // initial speed per unit of distance with which the list, slowing down, stops at its target
  scroller->SetVelocity(way * velocity);
  co_await RealSeconds(.5f);
  constexpr float arrivalDistance = 200;  // units from the target, where the item is already visible
  while (glm::length(scroller->Velocity()) > arrivalDistance * velocity) co_await NextFrame();
  arrived();
}

// ---- rotation of the device: the list changes its direction, and would return to its beginning

// Returns the first section of which more than the end is visible.
Ref<SceneObject> PanelScroller::SectionInSight() const {
  const RectTransform& window = scroller->Viewport();
  for (auto& section : scroller->Content()->object->Children()) {
    const RectTransform& rect = RectOf(*section);
    const Vector2 end = window.FromScreen(rect.ToScreen()(Vector2(rect.Rect().max.x, rect.Rect().min.y))) - window.Rect().min;
    const Vector2 share = end / window.Size();
    if (section->IsActive() && (scroller->IsHorizontal() ? share.x : 1 - share.y) > .25f) return section.get();
  }
  return nullptr;
}
void PanelScroller::OnTurned(bool) {
  if (!inSight) return;
  RectTransform& content = *scroller->Content();
  content.SetAnchoredPosition(content.AnchoredPosition() + ScrollOffsetTo(*RectOf(inSight), false));
}

Vector2 PanelScroller::ScrollOffsetTo(const RectTransform& part, bool justIntoSight) const {
  const RectTransform &content = *scroller->Content(), &window = scroller->Viewport();
  const auto edge = [&](const RectTransform& of, bool end) {  // its upper left or lower right corner, in the space of the viewport
    const Box box = of.Rect();
    return window.FromScreen(of.ToScreen()(end ? Vector2(box.max.x, box.min.y) : Vector2(box.min.x, box.max.y)));
  };
  constexpr float margin = 32;  // beside or above the part, as at the beginning of the list
  Vector2 way = edge(window, false) - edge(part, false) + Vector2(margin, -margin);
  if (justIntoSight) {
    const Vector2 toEnd = edge(window, true) - edge(part, true) - Vector2(margin, -margin);
    way = {std::clamp(0.f, way.x, std::max(way.x, toEnd.x)), std::clamp(0.f, std::min(way.y, toEnd.y), way.y)};
  }
  // Limits the movement to the list's ends.
  const Vector2 back = edge(window, false) - edge(content, false), on = edge(window, true) - edge(content, true);
  if (scroller->IsHorizontal()) return {std::clamp(way.x, std::min(on.x, 0.f), std::max(back.x, 0.f)), 0};
  return {0, std::clamp(way.y, std::min(back.y, 0.f), std::max(on.y, 0.f))};
}
