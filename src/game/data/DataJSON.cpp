#include "game/data/DataJSON.h"
#include "engine/core/Log.h"
#include "game/data/Document.h"
#include "game/data/EconomyText.h"

namespace {

// The sheets that a server may change, in the order of reloading: a row's Init already sees the new rows of the preceding sheets.
constexpr std::string_view keys[] = {"Data_Common.Settings", "Data_Common.CaseNames", "Data_Common.SlotCaseOrder",
    "Data_Common.SlotCases", "Data_Common.InstantCases", "Data_Common.Purpose", "Data_Common.Quality", "Data_Common.DeviceQuality",
    "Data_Common.ExternalLinks", "Data_Common.IAP", "Data_Common.GoldPacks", "Data_Common.CashPacks", "Data_Common.Subscriptions",
    "Data_Common.CurrencyRewards", "Data_Common.UpdateAppRewards", "Data_Common.UserReturnedRewards", "Data_Common.MiscRewards",
    "Data_Common.RarityWeights", "Data_Common.RespectLevels", "Data_Common.ServerCalls", "Data_Common.Tracking",
    "Data_Common.Achievements", "Data_Common.Notifications", "Data_Cars.Settings", "Data_Cars.CarTypes", "Data_Cars.Manufacturers",
    "Data_Cars.PartTypes", "Data_Cars.tyre", "Data_Cars.car", "Data_Cars.front", "Data_Cars.rear", "Data_Cars.side",
    "Data_Cars.hood", "Data_Cars.wing", "Data_Cars.rim", "Data_Cars.paint", "Data_Cars.decal", "Data_Upgrades.Settings",
    "Data_Upgrades.Powerups", "Data_Upgrades.PIWeights", "Data_Upgrades.UpgradeData", "Data_Gameplay.Settings",
    "Data_Gameplay.StatsTracking", "Data_Gameplay.Difficulty", "Data_Gameplay.OpponentCharacter", "Data_Gameplay.Opponent",
    "Data_Events.Settings", "Data_Gameplay.ChallengeRaces", "Data_Gameplay.ChallengeRewards", "Data_Gameplay.Challenges",
    "Data_Events.LadderEventRaces", "Data_Events.LadderEvents", "Data_Events.LeaderboardEventRaces",
    "Data_Events.LeaderboardEventRewards", "Data_Events.LeaderboardEventTiers", "Data_Events.LeaderboardEvents", "Data_UI.Copy",
    "Data_UI.SpinnerCopy", "Data_UI.NotificationsCopy", "Data_UI.RaceLoseReasons", "Data_UI.Character", "Data_UI.TutorialPopup",
    "Data_UI.RaceConvoPopup", "Data_UI.ConvoPopup", "Data_UI.MessagePopup"};

SheetBase& FindSheet(std::string_view key) {  // "Data_Cars.wing"; for the one key with another name, see SheetOfEconomyKey
  return Document::Find(key.substr(0, key.find('.')))[SheetOfEconomyKey(key)];
}

}  // namespace

void DataJSON::Load(std::string_view economyText) {
  const auto texts = ReadEconomyText(economyText);
  // Checks all texts first, so that an invalid text changes nothing.
  for (std::string_view key : keys)
    if (const auto text = texts.find(key); text != texts.end()) FindSheet(key).Check(text->second);
  for (std::string_view key : keys) {
    if (const auto text = texts.find(key); text != texts.end()) FindSheet(key).Reload(text->second);
    else engine::LogError("Can't Load " + std::string(key));  // also logged for sheets that the text omits on purpose
  }
}
