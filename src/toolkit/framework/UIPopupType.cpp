/*
 * Gives each popup type the name of its class, from a table of exceptions or else by building it
 * from the enumerator's own name.
 */
#include "toolkit/framework/UIPopupType.h"

std::string PopupClass(UIPopupType type) {
  using T = UIPopupType;
  switch (type) {  // these classes aren't named after their type
    case T::Races_VersusEnter: return "VersusEnterPopup";
    case T::Races_ExtenderGoldPurchase: return "RaceExtenderGoldPurchasePopup";
    case T::Races_Extender: return "RaceExtenderPopup";
    case T::Races_UpgradeRequired: return "UpgradeRequiredPopup";
    case T::Garage_CarsGrid: return "GarageGridPopup";
    case T::LoggedAnotherDevice: return "LoggedInAnotherDevicePopup";
    case T::Missions: return "MissionPopup";
    case T::Store_UpgradePurchase: return "UpgradePurchasePopup";
    case T::StorePractice: return "StorePracticeSheet";
    default: break;
  }
  std::string name(engine::EnumNames<T>::Of(type));  // Privacy_Terms becomes PrivacyTermsPopup
  std::erase(name, '_');
  // A kind that already ends in Popup, such as SalePopup, keeps its name, while Share becomes
  // SharePopup.
  return name.ends_with("Popup") ? name : name + "Popup";
}
