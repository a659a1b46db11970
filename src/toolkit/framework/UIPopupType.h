#pragma once
#include <string>
#include "engine/core/EnumNames.h"

// The kinds of popup, each implemented by a class of its own, see PopupClass. Stored data refers to their numbers, so new kinds get
// new numbers.
ENUM(UIPopupType, None = -1, Message = 0, Conversation = 1, Races = 2, Leaderboard = 3, Share = 4, GoldToCash = 5, CaseInfo = 6,
    NameGenerator = 7, RacingForPinks = 9, SpecialEvent_Returned = 10, Settings = 11, News = 12, ConfirmStorePurchase = 13,
    Races_VersusEnter = 14, Races_ExtenderGoldPurchase = 15, CaseContent = 16, Skip = 17, Races_Extender = 18,
    Tutorial_Notification = 19, Garage_CarsGrid = 20, Garage_Purchase = 21, Garage_Rush = 22, CasePrizes = 23,
    LoggedAnotherDevice = 24, Races_UpgradeRequired = 25, Missions = 27, Versus = 28, Versus_Leagues = 29, SocialLogin = 30,
    Privacy_Underage = 31, Privacy_Terms = 32, Privacy_TermsNotice = 33, Privacy_TermsNoticeFull = 34, Privacy_UnderageShop = 35,
    CaseSlotsFull = 36, Store_UpgradePurchase = 37, Garage_Car = 38, CarRestrictionsCalendar = 39, CriticalNewsPopup = 40,
    SpecialEvent_Complete = 41, HeroOffer = 42, RewardBonusCard = 43, ChainEventEntry = 44, ChainEvent_Complete = 45,
    ChallengeOffer = 46, DeprecatedCarsPopup = 47, SalePopup = 48, StorePractice = 49, Achievements = 50)

// Returns the name of a popup's class and template: its kind and "Popup", as in SharePopup, with a few exceptions.
std::string PopupClass(UIPopupType type);

// The location of a popup's template, as Assets::popupTemplatePaths returns it.
struct UIPopupAsset {
  UIPopupType type = UIPopupType::None;
  std::string path;
  explicit operator bool() const { return !path.empty(); }
};
