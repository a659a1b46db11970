/*
 * A Storage for the news whose methods all have the same body: each passes its own name to
 * engine::NotBuilt, so arguments stay unread and no state is kept here.
 */
#pragma once
#include "engine/core/NotBuilt.h"
#include "engine/core/Value.h"
#include "profile/DServerCall.h"
#include "profile/Storage.h"

// The news of the game.
class UserNewsData : public Storage {
 public:
  void ParseNews(const engine::Value::List&) { engine::NotBuilt("UserNewsData::ParseNews"); }
  void RefreshNewsNow(const delegateLoaded&) { engine::NotBuilt("UserNewsData::RefreshNewsNow"); }

  void LoadLocalCache() override { engine::NotBuilt("UserNewsData::LoadLocalCache"); }
  void DeleteLocalCache() override { engine::NotBuilt("UserNewsData::DeleteLocalCache"); }
};
