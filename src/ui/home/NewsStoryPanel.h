#pragma once
#include <vector>
#include "ui/home/NewsWidgets.h"

namespace UI::Popups {

// The part of the news popup that shows one article: texts and pictures, and a button that may lead somewhere.
class NewsStoryPanel : public engine::Component {
 public:
  // Shows the article, which then counts as read. hasOthers: shows the buttons for the next and the previous article
  void FillNewsPanel(const engine::Shared<NewsDataItem>& item, bool hasOthers);
  const engine::Shared<NewsDataItem>& CurrentItem() const { return currentItem; }
  void OnDeepLinkButtonPressed();  // called by linkButton
  void Declare(engine::Declaration& d) override;

 private:
  void ShowHeading(const NewsDataItem& item);
  void ShowBody(const NewsDataItem& item);
  engine::Ref<engine::SceneObject> AddBodySection(engine::Ref<engine::SceneObject> original);  // copies one of the two originals

  engine::Shared<NewsDataItem> currentItem;
  std::vector<engine::Ref<engine::SceneObject>> bodySections;  // the article's texts and pictures

  // ---- set by the template
  engine::Ref<engine::TextLabel> title;
  engine::Ref<engine::TextLabel> category;
  engine::Ref<engine::TextLabel> date;
  engine::Ref<CloudImage> header;           // the picture at the top
  engine::Ref<engine::TextLabel> bodyText;  // original of the texts
  engine::Ref<CloudImage> bodyImage;        // original of the pictures between them
  engine::Ref<KovraButton> linkButton;      // below the last section
  engine::Ref<engine::SceneObject> nextAndPrevious;
};

}  // namespace UI::Popups
