/*
 * Shows one article after another in the same panel. FillNewsPanel notes the article, sets heading
 * and body, adapts the buttons, scrolls up and marks the article as read. The body consists of
 * copies of two hidden originals, one for texts and one for pictures; the panel keeps track of the
 * copies so that the next article can remove them. The link button acts on the article that was
 * filled in last.
 */
#include "ui/home/NewsStoryPanel.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Controls.h"
#include "toolkit/framework/UIPopupManager.h"

using namespace engine;

namespace UI::Popups {

REGISTER(NewsStoryPanel);

void NewsStoryPanel::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(title);
  FIELD(category);
  FIELD(date);
  FIELD(bodyText);
  FIELD(header);
  FIELD(bodyImage);
  FIELD(linkButton);
  FIELD(nextAndPrevious);
  CALL(OnDeepLinkButtonPressed);
}

void NewsStoryPanel::FillNewsPanel(const Shared<NewsDataItem>& item, bool hasOthers) {
  TrackNews("View", {"Article", item->title});
  currentItem = item;
  ShowHeading(*item);
  ShowBody(*item);

  linkButton->object->SetActive(item->HasButtonAction());
  linkButton->object->FindDescendant("Caption")->Get<TextLabel>()->SetText(item->buttonCaption);
  nextAndPrevious->SetActive(hasOthers);

  // The panel is reused, so without this an article would open where the previous one was left.
  object->Get<ScrollView>(Scope::Descendants, Inactive::Include)->SetNormalizedPosition({0, 1});  // scrolls to the top
  if (!item->IsViewed()) item->MarkAsRead();
}

void NewsStoryPanel::ShowHeading(const NewsDataItem& item) {
  title->SetTags(false);  // tags in a title are shown as text
  title->SetText(item.title);
  category->SetText(item.GetNewsTypeString());
  category->SetColor(item.GetNewsTypeColor());
  date->SetText(item.GetDateString());
  ShowNewsPicture(header, item.mainImageUrl);
}

void NewsStoryPanel::ShowBody(const NewsDataItem& item) {
  // Removes the sections of the previous article. The list is cleared as well, so that no
  // destroyed section is destroyed again next time.
  for (auto& section : bodySections) section->Destroy();
  bodySections.clear();
  bodyText->object->SetActive(false);
  bodyImage->object->SetActive(false);

  for (size_t i = 0; i < item.body.size(); ++i) {
    const std::string& content = item.body[i];
    // Texts and pictures share one list, and the index tells them apart. For a picture, the
    // content is its address.
    if (item.IsInlineImage(i)) ShowNewsPicture(AddBodySection(bodyImage->object)->Get<CloudImage>(), content);
    else AddBodySection(bodyText->object)->Get<TextLabel>()->SetText(content);
  }
}

Ref<SceneObject> NewsStoryPanel::AddBodySection(Ref<SceneObject> original) {
  const Ref<SceneObject> section = original->Copy(original->Parent());
  // Each new section lands directly above the button and thus below the earlier ones, which keeps
  // the order of the article.
  section->SetSiblingIndex(linkButton->object->SiblingIndex());  // above the link button
  section->SetActive(true);
  bodySections.push_back(section);
  return section;
}

void NewsStoryPanel::OnDeepLinkButtonPressed() {
  const Shared<NewsDataItem> item = currentItem;  // a copy, since closing the popup destroys this panel
  // Comes before the action, so that the popups don't cover the place to which it leads.
  UIPopupManager::CloseAllActivePopups();
  RunButtonAction(*item);
}

}  // namespace UI::Popups
