#pragma once
#include <string>
#include <vector>
#include "engine/core/Pointers.h"
#include "game/profile/NewsDataItem.h"
#include "toolkit/widgets/CloudImage.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/RichTextLinkSelector.h"

namespace UI::Popups {

// Records an event for the analytics. labelParts: such as {"Article", title}
void TrackNews(const char* action, const std::vector<std::string>& labelParts);

// Shows the number of unread articles in the label. Hides the badge around it if all are read.
void ShowUnreadCount(engine::Ref<engine::TextLabel> label);

// Downloads a picture and shows it in its own aspect ratio. Hides the image if the address is empty or the download fails.
void ShowNewsPicture(engine::Ref<CloudImage> image, const std::string& url);

// Runs the action of the button below an article: opens a web page, or a place in the game.
void RunButtonAction(const NewsDataItem& news);

// An article in the list.
class NewsListItem : public engine::RectPart {
 public:
  void Initialise(const engine::Shared<NewsDataItem>& item);
  void OnNewsItemClicked();
  void AtEnable() override { ShowWhetherRead(); }  // the article may have been read meanwhile
  void Declare(engine::Declaration& d) override;

 private:
  void ShowWhetherRead();
  engine::Shared<NewsDataItem> item;  // null in NewsPopup::listItem, of which the entries are copies

  // ---- set by the template
  engine::Ref<CloudImage> thumbnail;
  engine::Ref<engine::Image> highlightBar;
  engine::Ref<engine::TextLabel> title;
  engine::Ref<engine::TextLabel> date;
  engine::Ref<engine::TextLabel> category;
  engine::Ref<engine::SceneObject> linkOutIcon;  // for news that opens in the browser
  engine::Ref<engine::SceneObject> arrowIcon;    // for articles that open in the game
  engine::Ref<engine::SceneObject> unread;       // mark of unread articles
};

// The featured article, as a large card.
class NewsFeatureItem : public engine::RectPart {
 public:
  void Initialise(const engine::Shared<NewsDataItem>& item);
  void Declare(engine::Declaration& d) override;

 private:
  // ---- set by the template
  engine::Ref<engine::TextLabel> title;
  engine::Ref<engine::TextLabel> subtitle;
  engine::Ref<engine::SceneObject> subtitleBackground;
  engine::Ref<CloudImage> picture;
};

// A text of an article. Its links open in the browser.
class NewsBodyItem : public RichTextLinkSelector {
  void Press(int linkIndex, const std::string& url) override;
};

}  // namespace UI::Popups
