#pragma once
#include <vector>
#include "engine/core/Event.h"
#include "game/profile/NewsDataItem.h"
#include "game/profile/Storage.h"
#include "game/profile/server/DServerCall.h"

// The game's news, from the server. Critical news, which the player has to see at once, is kept on a separate stack.
class UserNewsData : public Storage {
 public:
  using Item = engine::Shared<NewsDataItem>;
  using Callback = delegateLoaded;  // takes the call or null, and ErrorCode::SUCCESS or the error

  const std::vector<Item>& News() const { return news; }
  int UnreadNewsCount() const;
  bool HasCriticalNews() const { return !criticalNews.empty(); }
  Item PopCriticalNews();           // removes and returns the next item to show; null if there is none
  void RemoveCriticalNews(int id);  // for items already read, which the server may have sent again
  engine::Event<> OnCriticalNews;   // critical news has arrived, and no race is running
  engine::Event<> OnNewsChanged;    // items were added or read

  void ParseNews(const engine::Value::List& list);  // replaces all items
  void RefreshNews(const Callback& callback);       // asks the server at most once an hour of play
  void RefreshNewsNow(const Callback& callback);

  void LoadLocalCache() override {}  // news isn't stored on the device
  void DeleteLocalCache() override {
    news.clear();
    criticalNews.clear();
    nextRefresh = 0;
  }

 private:
  bool IsCallRunning() const { return !waitingCallbacks.empty(); }

  std::vector<Item> news;                  // without critical news
  std::vector<Item> criticalNews;          // the next item to show is the last one
  double nextRefresh = 0;                  // s of game time
  std::vector<Callback> waitingCallbacks;  // called once the server has responded to the running call
};
