#include "game/profile/UserNewsData.h"
#include "core/QuonLog.h"
#include "engine/core/Frame.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/race/session/GameEngine.h"

using engine::Clock, engine::Value;

int UserNewsData::UnreadNewsCount() const {
  return int(std::ranges::count_if(news, [](const Item& item) { return !item->IsViewed(); }));
}

UserNewsData::Item UserNewsData::PopCriticalNews() {
  if (criticalNews.empty()) return nullptr;
  const Item next = criticalNews.back();  // the oldest item, since the server sends the latest first
  criticalNews.pop_back();
  return next;
}
void UserNewsData::RemoveCriticalNews(int id) {
  std::erase_if(criticalNews, [id](const Item& item) { return item->id == id; });
}

void UserNewsData::ParseNews(const Value::List& list) {
  constexpr double refreshInterval = 3600;  // s
  nextRefresh = Clock::time + refreshInterval;
  news.clear();
  criticalNews.clear();
  for (const Value& entry : list) {
    if (!entry.IsMap()) {
      QuonLog::LogError("UserNewsData::ParseNews newsData element is null / not a dictionary");
      continue;
    }
    const Item item = engine::MakeShared<NewsDataItem>(entry);
    if (!item->isCritical) {
      news.push_back(item);
    } else if (!item->IsViewed()) {
      item->DownloadMainImage();
      criticalNews.push_back(item);
    }
  }
  OnNewsChanged();
  if (HasCriticalNews() && !GameEngine::IsInstantiated()) OnCriticalNews();
}

void UserNewsData::RefreshNews(const Callback& callback) {
  const bool isUpToDate = Clock::time < nextRefresh && !IsCallRunning();
  if (isUpToDate) callback(nullptr, ErrorCode::SUCCESS);
  else RefreshNewsNow(callback);
}
void UserNewsData::RefreshNewsNow(const Callback& callback) {
  const bool wasCallRunning = IsCallRunning();
  waitingCallbacks.push_back(callback);
  if (wasCallRunning) return;  // the response to the running call serves all callbacks

  const int64_t playerID = Storage::User().UserID();
  Data_Common::ServerCalls().newsGet()->Call(Value::List(), engine::To(this, [this, playerID](Row<DServerCall> item, int error) {
    const bool isSamePlayer = Storage::User().UserID() == playerID;  // the response says what this player has read
    if (error == ErrorCode::SUCCESS && isSamePlayer) ParseNews(item->GetList("results"));
    for (const Callback& waitingCallback : std::exchange(waitingCallbacks, {})) waitingCallback(item, error);
  }));
}
