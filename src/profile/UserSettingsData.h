/*
 * Gives the game static access to the player's settings, so callers need no instance to ask for
 * controls, units or graphics quality. Most getters pass their name to engine::NotBuilt, and some
 * then name a fixed result after the comma.
 */
#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/Event.h"
#include "engine/core/NotBuilt.h"
#include "engine/core/Pointers.h"
#include "engine/core/Static.h"
#include "profile/Storage.h"

namespace KovraEngine {

// The numbers are stored in the player's settings.
ENUM(eSteeringType, Drag, Tap)
ENUM(eBoostControlType, SwipeUp, DoubleTap, MultiTouchTap, ForceTouch, ButtonLeft, ButtonRight)

}  // namespace KovraEngine

// A forward declaration is enough here, because Quality() is defined in the .cpp, which includes
// the sheet.
class DQuality;

// The player's settings.
class UserSettingsData : public Storage {
 public:
  static engine::Row<DQuality> Quality();                      // of the graphics
  static engine::Static<engine::Event<>> OnControlsChanged;
  static bool MetricUnits() { return engine::NotBuilt("UserSettingsData::MetricUnits"); }              // kilometres, not miles
  static std::string DistanceUnitName();               // "km"
  // The comma runs NotBuilt first and then yields Tap, whatever NotBuilt itself returns.
  static KovraEngine::eSteeringType SteerControls() { return engine::NotBuilt("UserSettingsData::SteerControls"), KovraEngine::eSteeringType::Tap; }
  static KovraEngine::eBoostControlType BoostControls() { return engine::NotBuilt("UserSettingsData::BoostControls"); }
  static float ControlSensitivty() { return engine::NotBuilt("UserSettingsData::ControlSensitivty"), .5f; }      // 0 to 1
  static bool TapSteeringFlippedControls() { return engine::NotBuilt("UserSettingsData::TapSteeringFlippedControls"); }
  // Read by key at each call; while nothing is stored the default false applies, so the message
  // isn't ignored.
  static bool Ignore_SlotsFullMessage() { return Get("ignore_slotsFullMessage", false); }                // the player knows what it costs
  static bool DragSteeringFlippedControls() { return engine::NotBuilt("UserSettingsData::DragSteeringFlippedControls"); }

  void LoadLocalCache() override {}
  void DeleteLocalCache() override { engine::NotBuilt("UserSettingsData::DeleteLocalCache"); }
};
