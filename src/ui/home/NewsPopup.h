#pragma once
#include "engine/interface/Controls.h"
#include "profile/server/DServerCall.h"
#include "ui/framework/UIPopupBase.h"
#include "ui/home/NewsDataItem.h"
#include "ui/widgets/KovraButton.h"

namespace UI::Popups {

using NewsItem = engine::Shared<NewsDataItem>;

// Shows a picture from the net, as wide as it may be; without one, it takes no room.
void ShowNewsPicture(engine::Ref<engine::RawImage> image, const std::string& url);

// One article to read: texts and pictures in turn, and perhaps a button that leads somewhere.
class NewsStoryPanel : public engine::Component {
 public:
  void FillNewsPanel(const NewsItem& item, bool hasOthers);
  const NewsItem& CurrentItem() const { return currentItem; }
  void OnDeepLinkButtonPressed();
  void Declare(engine::Declaration& d) override;

 private:
  NewsItem currentItem;
  engine::Ref<engine::TextLabel> title, category, date, bodyText;      // the last one: the template of its texts
  engine::Ref<engine::RawImage> header, bodyImage;
  engine::Ref<KovraButton> linkButton;
  engine::Ref<engine::SceneObject> nextAndPrevious;
  std::vector<engine::Ref<engine::SceneObject>> bodySections;
};

// The game's news: the featured article first, the others in a list that grows on demand.
class NewsPopup : public UIPopupBase {
 public:
  static constexpr int Portion = 3;                    // articles that are added at a time
  static void RefreshAndShow(const ClosedCallback& callback);          // asks the server first, and tells the player if that fails
  static engine::Ref<NewsPopup> ShowNewsPopup(const ClosedCallback& callback, const std::vector<NewsItem>& news);     // none: it is open
  void Initialise(const ClosedCallback& callback, const std::vector<NewsItem>& news);
  void ShowNewsStory(const NewsItem& item);            // or its page in the browser
  void LoadMoreClicked() { PopulateList(Portion); }
  void ShowNext() { Turn(1); }
  void ShowPrevious() { Turn(-1); }
  void HandleBackButton() override;
  void Declare(engine::Declaration& d) override;

 private:
  void PopulateList(int amount);
  void Turn(int by);
  std::vector<NewsItem> newsItems;
  size_t shown = 0;
  engine::Ref<engine::SceneObject> listItem, loadMore; // the template of an entry
  engine::Ref<engine::SceneObject> list;
  engine::Ref<NewsStoryPanel> storyPanel;
  std::vector<engine::Subscription> clicks;
};

// News that the player has to see. Its button may lead somewhere.
class CriticalNewsPopup : public UIPopupBase {
 public:
  static engine::Ref<CriticalNewsPopup> ShowPopup(const NewsItem& news, const ClosedCallback& callback);              // none: another one is open
  void Initialise(const NewsItem& news, const ClosedCallback& callback);
  void OnActionClick() { hasClickedAction = true, OnCloseActionClick(); }
  void OnCloseActionClick() { hasSeen = true, ClosePopup(); }
  void OnPopupClosed() override;
  void Declare(engine::Declaration& d) override;

 private:
  NewsItem newsDataItem;
  bool hasClickedAction = false, hasSeen = false;
  engine::Ref<engine::RawImage> image;
  engine::Ref<engine::TextLabel> category, title, body, buttonLabel;
};

}  // namespace UI::Popups
