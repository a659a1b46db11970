#pragma once
#include "engine/core/NotBuilt.h"
#include "profile/DServerCall.h"
#include "profile/Storage.h"

// The free gifts of the day.
class UserGiftsData : public Storage {
 public:
  void ParseGiftsData(Row<DServerCall>, int) { engine::NotBuilt("UserGiftsData::ParseGiftsData"); }

  void LoadLocalCache() override { engine::NotBuilt("UserGiftsData::LoadLocalCache"); }
  void DeleteLocalCache() override { engine::NotBuilt("UserGiftsData::DeleteLocalCache"); }
};
