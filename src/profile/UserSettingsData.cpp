/*
 * Holds the settings members that lean on the data sheets; the unit's text is item 0 for metric
 * players and item 1 otherwise.
 */
#include "profile/UserSettingsData.h"
#include "data/sheets/common/Quality.h"
#include "data/sheets/ui/Copy.h"

engine::Static<engine::Event<>> UserSettingsData::OnControlsChanged;

std::string UserSettingsData::DistanceUnitName() { return Data_UI::Copy().Game_Screen_Unit_Distance()->Item(MetricUnits() ? 0 : 1); }

engine::Row<DQuality> UserSettingsData::Quality() { return engine::NotBuilt("UserSettingsData::Quality"), Data_Common::Quality().High(); }
