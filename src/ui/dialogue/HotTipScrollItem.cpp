/*
 * Fills a list item with a hot tip, quoted as the words of a character, and frees its images when
 * the item is unloaded. One tip, on a car that is ready for an upgrade, is treated specially: it
 * names the car driven in the race and offers a button to the garage. That car is looked up again
 * when the button is pressed, not stored.
 */
#include "ui/dialogue/HotTipScrollItem.h"
#include "core/extensions/TextExtensions.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/cars/DCar.h"
#include "game/data/dialogue/DHotTip.h"
#include "game/data/sheets/ui/HotTips.h"
#include "game/race/replays/DGhost.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/HomeHistoryTag.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

namespace UI {

REGISTER(HotTipScrollItem);

void HotTipScrollItem::Declare(Declaration& d) {
  BaseScrollerItem::Declare(d);
  FIELD(_titleText);
  FIELD(_titleBackground);
  FIELD(_bodyText);
  FIELD(_characterImage);
  FIELD(_characterName);
  FIELD(_characterRole);
  FIELD(_badge);
  FIELD(_garageButton);
  CALL(GoToGarage);
}

// Returns the car that the player drives in the race; null if there is none.
static Row<DCar> DrivenCar() {
  // The car's data is reached through its ghost, so a player's car without one counts as no car.
  const auto car = GameEngine::PlayerCar();
  return car && car->ghost ? car->ghost->DCar() : nullptr;
}

void HotTipScrollItem::InitData() {
  const Row<DHotTip> tip = Data<Row<DHotTip>>();
  _titleText->SetText(tip->NameSplit());
  ShowCharacter(tip->character);

  const bool isAboutUpgrades = tip == Row<DHotTip>(Data_UI::HotTips().your_car_is_ready_for_upgrade());
  // The name, the button and the green title depend on this car, not on the tip alone: without a
  // driven car, even the upgrade tip looks like an ordinary one.
  const Row<DCar> upgradableCar = isAboutUpgrades ? DrivenCar() : nullptr;
  // Trimmed first, so that no space is left inside the quotation marks: " Brake late " becomes
  // “Brake late”.
  const std::string quote = "“" + Norv::Extensions::Trim(tip->DescriptionSplit()) + "”";
  _bodyText->SetText(upgradableCar ? DCopy::GetVars(quote, upgradableCar->Name()) : quote);
  _garageButton->object->SetActive(bool(upgradableCar));
  constexpr Color green = Color::Hex(0x35AF00), gray = Color::Hex(0x9AA3AD);
  _titleBackground->SetColor(upgradableCar ? green : gray);
}

void HotTipScrollItem::ShowCharacter(Row<DStoryCharacter> character) {
  _characterImage->Bind(character);
  _characterName->SetText(character ? character->NameSplit() : "");
  _characterRole->SetText(character ? character->DescriptionSplit() : "");

  // The old badge has to be unloaded before SetTexture replaces it, and also if the new character
  // has none.
  Assets::UnloadResourcesTexture(_badge);
  const bool hasBadge = character && !character->badge.empty();
  if (hasBadge) _badge->SetTexture(Assets::LoadTexture(ResourceDirectory::uiCharacterBadges, character->badge));
  _badge->object->SetActive(hasBadge);
}

void HotTipScrollItem::UnloadData() {
  // Binding no character detaches the portrait from the tip's speaker.
  if (_characterImage) _characterImage->Bind(nullptr);
  if (_badge) Assets::UnloadResourcesTexture(_badge);
}

void HotTipScrollItem::GoToGarage() {
  // The tag carries the driven car along to the garage; it is null if the race has no such car any
  // more.
  const HomeHistoryTag garage{MainNavModules::Garage, DrivenCar()};
  UIScreenManager::SwitchScreen(UIScreenType::Home, {.forceIfTransitioning = true, .customHistoryTag = garage});
}

}  // namespace UI
