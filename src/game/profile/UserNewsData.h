#pragma once
#include "engine/core/Event.h"
#include "game/profile/NewsDataItem.h"
#include "game/profile/Storage.h"
#include "game/profile/server/DServerCall.h"

// The game's news, from the server. What the player must see at once waits on a stack of its own.
class UserNewsData : public Storage {
 public:
  using Item = engine::Shared<NewsDataItem>;
  using Callback = delegateLoaded;  // the call or none; -1, or what went wrong

  const std::vector<Item>& News() const { return news; }
  int UnreadNewsCount() const;
  bool HasCriticalNews() const { return !criticalNews.empty(); }
  Item TakeCriticalNews();          // the next to be shown; none
  void ForgetCriticalNews(int id);  // it was read, though the server may have told of it again meanwhile
  engine::Event<> OnCriticalNews;   // there is something, and no race runs
  engine::Event<> OnNewsChanged;    // others have come, or one was read

  void ParseNews(const engine::Value::List& list);
  void RefreshNews(const Callback& callback);  // at most once an hour
  void RefreshNewsNow(const Callback& callback);

  void LoadLocalCache() override {}
  void DeleteLocalCache() override {
    news.clear();
    criticalNews.clear();
    nextRefresh = 0;
  }

 private:
  std::vector<Item> news, criticalNews;
  double nextRefresh = 0;         // s of game time
  std::vector<Callback> waiting;  // for the call that runs
};
