#pragma once
#include <string>
#include <vector>
#include "engine/core/Pointers.h"
#include "game/profile/NewsDataItem.h"
#include "toolkit/widgets/CloudImage.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/RichTextLinkSelector.h"

namespace UI::Popups {

using NewsItem = engine::Shared<NewsDataItem>;

void TrackNews(const char* action, const std::vector<std::string>& label);  // records an event; label: its parts
void ShowUnreadNews(engine::Ref<engine::TextLabel> count);  // count: the number in a badge, which is hidden if all news is read
// Shows a downloaded picture in its own aspect ratio; without one, the image takes no space.
void ShowNewsPicture(engine::Ref<CloudImage> image, const std::string& url);
void RunButtonAction(const NewsDataItem& news);  // for the button below an article: opens a web page, or a place in the game
void OpenWebPageOf(NewsDataItem& news);          // for news that is just a link; it counts as read from then on

// An article in the list.
class NewsListItem : public engine::RectPart {
 public:
  void Initialise(const NewsItem& item);
  void OnNewsItemClicked();                        // opens the article, or its page in the browser
  void AtEnable() override { ShowWhetherRead(); }  // the article may have been read meanwhile
  void Declare(engine::Declaration& d) override;

 private:
  void ShowWhetherRead();
  NewsItem item;
  engine::Ref<CloudImage> thumbnail;
  engine::Ref<engine::Image> highlightBar;
  engine::Ref<engine::TextLabel> title;
  engine::Ref<engine::TextLabel> date;
  engine::Ref<engine::TextLabel> category;
  engine::Ref<engine::SceneObject> linkOutIcon;  // for news that opens in the browser
  engine::Ref<engine::SceneObject> arrowIcon;    // for articles that open in the game
  engine::Ref<engine::SceneObject> unread;
};

// The featured article, as a large card.
class NewsFeatureItem : public engine::RectPart {
 public:
  void Initialise(const NewsItem& item);
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> title;
  engine::Ref<engine::TextLabel> subtitle;
  engine::Ref<engine::SceneObject> subtitleBackground;
  engine::Ref<CloudImage> picture;
};

// A text of an article, whose links open in the browser.
class NewsBodyItem : public RichTextLinkSelector {
  void Press(int linkIndex, const std::string& id) override;
};

}  // namespace UI::Popups
