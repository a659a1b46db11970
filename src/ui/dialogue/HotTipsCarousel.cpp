#include "ui/dialogue/HotTipsCarousel.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/cars/DCar.h"
#include "game/data/sheets/ui/Character.h"
#include "game/data/sheets/ui/HotTips.h"
#include "game/race/replays/DGhost.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/assets/ResourceDirectory.h"
#include "toolkit/framework/HomeHistoryTag.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/lists/InfiniteScrollers.h"
#include "toolkit/lists/PaginationModule.h"

using namespace engine;

namespace UI {

REGISTER(HotTipScrollItem);
REGISTER(HotTipsCarousel);

static Row<DCar> DrivenCar() {
  const auto car = GameEngine::PlayerCar();
  return car && car->ghost ? car->ghost->DCar() : nullptr;
}

// ---- a card

void HotTipScrollItem::Declare(Declaration& d) {
  BaseScrollerItem::Declare(d);
  FIELD(_titleText);
  FIELD(_characterName);
  FIELD(_characterRole);
  FIELD(_bodyText);
  FIELD(_titleBackground);
  FIELD(_characterImage);
  FIELD(_badge);
  FIELD(_garageButton);
  CALL(GoToGarage);
}

void HotTipScrollItem::InitData() {
  const Row<DHotTip> tip = Data<Row<DHotTip>>();
  const bool isAboutUpgrades = tip == Row<DHotTip>(Data_UI::HotTips().your_car_is_ready_for_upgrade());
  const Row<DCar> car = isAboutUpgrades ? DrivenCar() : nullptr;
  const std::string quote = "“" + tip->DescriptionSplit() + "”";
  _titleText->SetText(tip->NameSplit());
  constexpr Color green = Color::Hex(0x35AF00), gray = Color::Hex(0x9AA3AD);
  _titleBackground->SetColor(car ? green : gray);
  _bodyText->SetText(car ? DCopy::GetVars(quote, car->Name()) : quote);
  _characterName->SetText(tip->character ? tip->character->NameSplit() : "");
  _characterRole->SetText(tip->character ? tip->character->DescriptionSplit() : "");
  _characterImage->Bind(tip->character);
  Assets::UnloadResourcesTexture(_badge);
  const bool hasBadge = tip->character && !tip->character->badge.empty();
  if (hasBadge) _badge->SetTexture(Assets::LoadTexture(ResourceDirectory::uiCharacterBadges, tip->character->badge));
  _badge->object->SetActive(hasBadge);
  _garageButton->object->SetActive(bool(car));
}
void HotTipScrollItem::UnloadData() {
  if (_characterImage) _characterImage->Bind(nullptr);
  if (_badge) Assets::UnloadResourcesTexture(_badge);
}

void HotTipScrollItem::GoToGarage() {
  UIScreenManager::SwitchScreen(
      UIScreenType::Home, {.forceIfTransitioning = true, .customHistoryTag = HomeHistoryTag{MainNavModules::Garage, DrivenCar()}});
}

// ---- the carousel

void HotTipsCarousel::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(generalHotTipsAmount);
  FIELD(paginationModule);
  FIELD(scroller);
  FIELD(itemTemplate);
}

void HotTipsCarousel::InitPostRace(HotTipFinder::Car playersCar, const StatsTrackingManager& statsTracking, Row<DRace> raceData,
    const Characters& charactersOverride) {
  // If the car can be upgraded, FindConditionalHotTips returns only the tip about that, and no general tips are added.
  HotTipFinder::Tips tips = HotTipFinder::FindConditionalHotTips(playersCar, statsTracking, raceData);
  if (!HotTipFinder::IsPlayerCarUpgradable(playersCar, raceData)) {
    const auto generalTips = HotTipFinder::FindRandomHotTipsOfType(DHotTip::eHotTipType::General, generalHotTipsAmount);
    tips.insert(tips.end(), generalTips.begin(), generalTips.end());
  }
  OverrideCharacters(tips, charactersOverride);
  Show(tips);
}
void HotTipsCarousel::InitLoadingScreen(const Characters& charactersFilter) {
  Show(HotTipFinder::FindRandomHotTipsOfType(DHotTip::eHotTipType::Funny, /*amount=*/1, charactersFilter));
}

void HotTipsCarousel::OverrideCharacters(const HotTipFinder::Tips& hotTips, const Characters& charactersOverride) {
  if (charactersOverride.empty()) return;
  for (size_t i = 0; i < hotTips.size(); ++i)
    hotTips[i]->character = Data_UI::Character().Item(charactersOverride[i % charactersOverride.size()]);
}

void HotTipsCarousel::Show(const HotTipFinder::Tips& tips) {
  scroller->ManualStart();
  FitItems();
  scroller->SetData(tips);
  scroller->BlockAllScrolling(tips.size() < 2);
  scroller->onDragEndCallback = To<&HotTipsCarousel::OnTipShown>(this);
  paginationModule->object->SetActive(tips.size() > 1);
  paginationModule->SetPageCount(int(tips.size()));
  if (tips.empty()) return;
  scroller->InstantFocusOnItem(HotTipFinder::LongestUnseen(tips));  // otherwise all races of a mode would start with the same tip
  OnTipShown();
}
void HotTipsCarousel::OnTipShown() {
  paginationModule->SetPageIndex(scroller->CurrentIndex());
  HotTipFinder::MarkAsSeen(scroller->GetData()[size_t(scroller->CurrentIndex())].As<Row<DHotTip>>());
}

void HotTipsCarousel::FitItems() {
  if (!scroller || !itemTemplate) return;
  itemTemplate->rect.SetWidth(rect.Width());
  for (auto& item : scroller->Items()) item->rect.SetWidth(rect.Width());
  if (!scroller->GetData().empty()) scroller->InstantFocusOnItem(scroller->CurrentIndex());
}

}  // namespace UI
