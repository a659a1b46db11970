/*
 * Finds rows of the quality sheet by id, index or device model, and turns rows back into indices
 * and ids. An unknown id or an index out of range gives the row Low, so callers get a usable
 * quality for a stale or wrong setting.
 */
#include "game/boot/DQuality.h"
#include "engine/device/Device.h"
#include "game/data/sheets/common/DeviceQuality.h"
#include "game/data/sheets/common/Quality.h"

Row<DQuality> DQuality::GetQuality(const std::string& id) {
  const Row<DQuality> row = Data_Common::Quality().Item(id);
  return row ? row : Row<DQuality>(Data_Common::Quality().Low());
}

Row<DQuality> DQuality::GetQuality(int index) {
  auto& rows = Data_Common::Quality();
  return index >= 0 && index < rows.Length() ? rows.Item(index) : rows.Low();
}

int DQuality::GetQualityIndex(Row<DQuality> quality) {
  auto& rows = Data_Common::Quality();
  for (int i = 0; i < rows.Length(); ++i)
    if (rows.Item(i) == quality) return i;
  // Also the result for a row that isn't in the sheet, so 0 doesn't prove a match.
  return 0;
}

std::vector<std::string> DQuality::GetQualityStrings() {
  std::vector<std::string> ids;
  for (auto row : Data_Common::Quality()) ids.push_back(row->id);
  return ids;
}

// ---- not called by the game yet

Row<DQuality> DQuality::GetQualityFromDevice() {
  auto& devices = Data_Common::DeviceQuality();
  const auto known = devices.Item(engine::Device::Model());
  const auto device = known ? known : devices.iPhone94();  // unknown devices get the quality of this fast one
  // Goes through the lookup by id, so a qualityID without a row gives Low.
  return GetQuality(device->qualityID);
}
