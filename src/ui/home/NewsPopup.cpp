#include "ui/home/NewsPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"
#include "game/data/sheets/common/ExternalLinks.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/profile/UserData.h"
#include "game/profile/UserNewsData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"

using namespace engine;

namespace UI::Popups {

REGISTER(NewsPopup);
REGISTER(NewsStoryPanel);

// ---- one article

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

void NewsStoryPanel::FillNewsPanel(const NewsItem& item, bool hasOthers) {
  TrackNews("View", {"Article", item->title});
  currentItem = item;
  title->SetTags(false);  // tags in a title are shown as text
  title->SetText(item->title);
  category->SetText(item->GetNewsTypeString());
  category->SetColor(item->GetNewsTypeColor());
  date->SetText(item->GetDateString());
  ShowNewsPicture(header, item->mainImageUrl);
  ShowBody(*item);
  linkButton->object->SetActive(item->HasButtonAction());
  linkButton->object->FindDescendant("Caption")->Get<TextLabel>()->SetText(item->buttonCaption);
  nextAndPrevious->SetActive(hasOthers);
  const Ref<ScrollView> article = object->Get<ScrollView>(Scope::Descendants, Inactive::Include);
  if (article) article->SetNormalizedPosition({0, 1});  // scrolls to the top
  if (!item->IsViewed()) item->MarkAsRead();
}

void NewsStoryPanel::ShowBody(const NewsDataItem& item) {
  for (auto& section : bodySections)
    if (section) section->Destroy();
  bodySections.clear();
  bodyText->object->SetActive(false);  // the templates; only copies of them are shown
  bodyImage->object->SetActive(false);
  for (size_t i = 0; i < item.body.size(); ++i) {
    const std::string& content = item.body[i];
    const bool isPicture = item.IsInlineImage(i);
    const Ref<SceneObject> original = isPicture ? bodyImage->object : bodyText->object;
    const Ref<SceneObject> section = original->Copy(original->Parent());
    section->SetSiblingIndex(linkButton->object->SiblingIndex());  // places the section above the link button, which comes last
    bodySections.push_back(section);
    if (isPicture) ShowNewsPicture(section->Get<CloudImage>(), content);
    else {
      section->SetActive(true);
      section->Get<TextLabel>()->SetText(content);
    }
  }
}

void NewsStoryPanel::OnDeepLinkButtonPressed() {
  const NewsItem item = currentItem;  // a copy, since closing the popup destroys this panel
  UIPopupManager::CloseAllActivePopups();
  RunButtonAction(*item);
}

// ---- the list

void NewsPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(featureItem);
  FIELD(listItem);
  FIELD(loadMore);
  FIELD(list);
  FIELD(storyPanel);
  CALL(FeatureStoryClicked);
  CALL(LoadMoreClicked);
  CALL(OnSocialButtonClicked);
  CALL(ShowNext);
  CALL(ShowPrevious);
  CALL(ButtonClose);
}

void NewsPopup::RefreshAndShow(const ClosedCallback& callback) {
  Spinner::Show();
  UserNewsData& news = Storage::User().NewsData();
  news.RefreshNews(To(&news, [&news, callback](Row<DServerCall> item, int error) {
    Spinner::Hide();
    if (error != ErrorCode::SUCCESS) ShowUnhandledError(item.Get(), error);
    else ShowNewsPopup(callback, news.News());
  }));
}

Ref<NewsPopup> NewsPopup::ShowNewsPopup(const ClosedCallback& callback, const std::vector<NewsItem>& news) {
  Ref<NewsPopup> popup = UIPopupManager::CreatePopup<NewsPopup>(UIPopupType::News);
  if (popup) popup->Initialise(callback, news);
  return popup;
}

void NewsPopup::Initialise(const ClosedCallback& callback, const std::vector<NewsItem>& news) {
  OnInitialise(callback);
  newsItems = news;
  const auto featured = std::ranges::find_if(newsItems, [](const NewsItem& item) { return item->featured; });
  featureItem->object->SetActive(featured != newsItems.end());
  if (featured != newsItems.end()) {
    std::rotate(newsItems.begin(), featured, featured + 1);  // moves the featured article to the front
    featureItem->Initialise(newsItems.front());
  }
  listItem->object->SetActive(false);
  storyPanel->object->SetActive(false);
  AddPage();
}

void NewsPopup::AddPage() {
  const size_t end = std::min(newsItems.size(), shownCount + size_t(PageSize));
  for (; shownCount < end; ++shownCount) {
    const Ref<SceneObject> entry = listItem->object->Copy(listItem->object->Parent());
    entry->SetSiblingIndex(loadMore->SiblingIndex());
    entry->SetActive(true);
    entry->Get<NewsListItem>()->Initialise(newsItems[shownCount]);
  }
  loadMore->SetActive(shownCount < newsItems.size());
}

void NewsPopup::LoadMoreClicked() {
  TrackNews("Press", {"Load More"});
  AddPage();
}

void NewsPopup::FeatureStoryClicked() {
  TrackNews("Press", {"Feature Article", std::to_string(newsItems.front()->id)});
  if (newsItems.front()->IsLink()) OpenWebPageOf(*newsItems.front());
  else ShowNewsStory(newsItems.front());
}

// Opens the link to a social network. The template passes its name, such as "Youtube" for the link News_Youtube.
void NewsPopup::OnSocialButtonClicked(const std::string& name) {
  TrackNews("Outbound Link", {name});
  for (const Row<DExternalLink> link : Data_Common::ExternalLinks())
    if (ToLower(link->id) == "news_" + ToLower(name)) link->LinkOut();
}

void NewsPopup::ShowNewsStory(const NewsItem& item) {
  list->SetActive(false);
  storyPanel->object->SetActive(true);
  storyPanel->FillNewsPanel(item, newsItems.size() > 1);
}

// Shows the next or previous article that isn't just a link, and wraps around at the ends.
void NewsPopup::ShowAdjacent(int step) {
  const int count = int(newsItems.size());
  int index = int(std::ranges::find(newsItems, storyPanel->CurrentItem()) - newsItems.begin());
  for (int tries = 0; tries < count; ++tries) {  // stops after one round, in case all others are links
    index = (index + step + count) % count;
    if (!newsItems[size_t(index)]->IsLink()) return storyPanel->FillNewsPanel(newsItems[size_t(index)], /*hasOthers=*/true);
  }
}

void NewsPopup::ButtonClose() {
  if (!storyPanel->object->IsActive()) TrackNews("Close", {});
  HandleBackButton();
}

void NewsPopup::HandleBackButton() {
  if (!storyPanel->object->IsActive()) return ClosePopup();
  Data_Common::Tracking().Event_Race()->LogEvent(
      {.category = {"News", "Article", std::to_string(storyPanel->CurrentItem()->id)}, .action = {"Press"}, .label = {"Back"}});
  storyPanel->object->SetActive(false);
  list->SetActive(true);
}

}  // namespace UI::Popups
