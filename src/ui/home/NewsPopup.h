#pragma once
#include <string>
#include <vector>
#include "engine/interface/Controls.h"
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIPopupBase.h"
#include "ui/home/NewsWidgets.h"

namespace UI::Popups {

// One article: texts and pictures, and a button that may lead somewhere.
class NewsStoryPanel : public engine::Component {
 public:
  // Shows the article, which then counts as read. hasOthers: shows the buttons for the next and the previous article
  void FillNewsPanel(const NewsItem& item, bool hasOthers);
  const NewsItem& CurrentItem() const { return currentItem; }
  void OnDeepLinkButtonPressed();
  void Declare(engine::Declaration& d) override;

 private:
  void ShowBody(const NewsDataItem& item);
  NewsItem currentItem;
  engine::Ref<engine::TextLabel> title;
  engine::Ref<engine::TextLabel> category;
  engine::Ref<engine::TextLabel> date;
  engine::Ref<engine::TextLabel> bodyText;  // template for the article's texts
  engine::Ref<CloudImage> header;
  engine::Ref<CloudImage> bodyImage;  // template for the article's pictures
  engine::Ref<KovraButton> linkButton;
  engine::Ref<engine::SceneObject> nextAndPrevious;
  std::vector<engine::Ref<engine::SceneObject>> bodySections;  // the article's texts and pictures, copies of the templates
};

// The game's news: the featured article as a large card, above a list of all articles that grows on demand.
class NewsPopup : public UIPopupBase {
 public:
  static constexpr int PageSize = 3;  // articles added at a time
  // Updates the news from the server first, and reports a failure to the player.
  static void RefreshAndShow(const ClosedCallback& callback);
  // Returns null if the popup is already open.
  static engine::Ref<NewsPopup> ShowNewsPopup(const ClosedCallback& callback, const std::vector<NewsItem>& news);
  void ShowNewsStory(const NewsItem& item);
  void FeatureStoryClicked();
  void LoadMoreClicked();
  void OnSocialButtonClicked(const std::string& name);  // opens the game's page on that network
  void ShowNext() { ShowAdjacent(1); }
  void ShowPrevious() { ShowAdjacent(-1); }
  void ButtonClose();
  void HandleBackButton() override;  // returns from an article to the list
  void Declare(engine::Declaration& d) override;

 private:
  void Initialise(const ClosedCallback& callback, const std::vector<NewsItem>& news);
  void AddPage();
  void ShowAdjacent(int step);
  std::vector<NewsItem> newsItems;
  size_t shownCount = 0;
  engine::Ref<NewsFeatureItem> featureItem;
  engine::Ref<NewsListItem> listItem;  // template for the entries
  engine::Ref<engine::SceneObject> list;
  engine::Ref<engine::SceneObject> loadMore;
  engine::Ref<NewsStoryPanel> storyPanel;
};

}  // namespace UI::Popups
