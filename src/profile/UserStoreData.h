/*
 * A Storage for the store's goods and offers; parsing, loading and deleting each just hand their
 * own name to engine::NotBuilt, and the call row and number go unread.
 */
#pragma once
#include "engine/core/NotBuilt.h"
#include "profile/DServerCall.h"
#include "profile/Storage.h"

// What the store sells now, and the player's special offers.
class UserStoreData : public Storage {
 public:
  void ParseOffersAvailable(Row<DServerCall>, int) { engine::NotBuilt("UserStoreData::ParseOffersAvailable"); }
  void ParseStore(Row<DServerCall>, int) { engine::NotBuilt("UserStoreData::ParseStore"); }

  void LoadLocalCache() override { engine::NotBuilt("UserStoreData::LoadLocalCache"); }
  void DeleteLocalCache() override { engine::NotBuilt("UserStoreData::DeleteLocalCache"); }
};
