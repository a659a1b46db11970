#pragma once
#include <string>
#include <vector>
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIPopupBase.h"
#include "ui/home/NewsWidgets.h"

namespace UI::Popups {

class NewsStoryPanel;

// The game's news: the featured article as a large card, above a list of all articles that grows on demand. An article opens in
// place of the list.
class NewsPopup : public UIPopupBase {
 public:
  // Updates the news from the server first, and reports a failure to the player.
  static void RefreshAndShow(const ClosedCallback& callback);
  // Returns null if the popup is already open.
  static engine::Ref<NewsPopup> ShowNewsPopup(
      const ClosedCallback& callback, const std::vector<engine::Shared<NewsDataItem>>& news);

  void OpenNews(const engine::Shared<NewsDataItem>& item);       // opens the article, or the web page if the article is just a link
  void ShowNewsStory(const engine::Shared<NewsDataItem>& item);  // only for articles that aren't just a link
  void HandleBackButton() override;                              // returns from an article to the list

  // ---- called by buttons
  void FeatureStoryClicked();
  void LoadMoreClicked();
  void OnSocialButtonClicked(const std::string& network);  // opens the game's page there; network: for example "Youtube"
  void ShowNext() { ShowAdjacent(1); }
  void ShowPrevious() { ShowAdjacent(-1); }
  void ButtonClose();

  void Declare(engine::Declaration& d) override;

 private:
  static constexpr size_t pageSize = 3;  // articles that are added to the list at a time
  void Initialise(const ClosedCallback& callback, const std::vector<engine::Shared<NewsDataItem>>& news);
  void AddPage();
  void ShowAdjacent(int step);  // step: 1 for the next article, -1 for the previous one
  bool IsArticleOpen() const;

  std::vector<engine::Shared<NewsDataItem>> newsItems;  // the featured article is the first
  size_t shownCount = 0;                                // articles in the list

  // ---- set by the template
  engine::Ref<NewsFeatureItem> featureItem;
  engine::Ref<engine::SceneObject> list;
  engine::Ref<NewsListItem> listItem;  // the entries are copies of it
  engine::Ref<engine::SceneObject> loadMore;
  engine::Ref<NewsStoryPanel> storyPanel;
};

}  // namespace UI::Popups
