/*
 * Fetches the news, lists it page by page, and swaps the list for an article and back.
 * RefreshAndShow waits for the server's reply, then ShowNewsPopup creates the popup and Initialise
 * moves the featured article to the front, where the click on the large card expects it. Clicks on
 * the card and on entries meet in OpenNews, which sends links to the browser and other articles to
 * the story panel. Whether that panel is active is the only record of which view is open, and
 * closing depends on it.
 */
#include "ui/home/NewsPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"
#include "game/boot/Main.h"
#include "game/data/sheets/common/ExternalLinks.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/profile/UserData.h"
#include "game/profile/UserNewsData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "ui/home/NewsStoryPanel.h"

using namespace engine;

namespace UI::Popups {

REGISTER(NewsPopup);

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

// ---- opening

void NewsPopup::RefreshAndShow(const ClosedCallback& callback) {
  Spinner::Show();
  UserNewsData& news = Storage::User().NewsData();
  // The callback is captured by value, because the caller's reference may be gone when the reply
  // arrives. After an error no popup opens, and the callback isn't called here.
  news.RefreshNews(To(&news, [&news, callback](Row<DServerCall> item, int error) {
    Spinner::Hide();
    if (error != ErrorCode::SUCCESS) ShowUnhandledError(item.Get(), error);
    else ShowNewsPopup(callback, news.News());
  }));
}

Ref<NewsPopup> NewsPopup::ShowNewsPopup(const ClosedCallback& callback, const std::vector<Shared<NewsDataItem>>& news) {
  Ref<NewsPopup> popup = UIPopupManager::CreatePopup<NewsPopup>(UIPopupType::News);
  if (popup) popup->Initialise(callback, news);
  return popup;
}

void NewsPopup::Initialise(const ClosedCallback& callback, const std::vector<Shared<NewsDataItem>>& news) {
  OnInitialise(callback);
  // A copy of the list, so the reordering below doesn't affect the caller's. The articles
  // themselves are shared, so their read state is too.
  newsItems = news;
  const auto featured = std::ranges::find_if(newsItems, [](const Shared<NewsDataItem>& item) { return item->featured; });
  const bool hasFeatured = featured != newsItems.end();
  featureItem->object->SetActive(hasFeatured);
  if (hasFeatured) {
    // The others keep their order: A, B, F, C becomes F, A, B, C. If several are featured, the
    // first one found is used.
    std::rotate(newsItems.begin(), featured, featured + 1);  // moves the featured article to the front
    featureItem->Initialise(newsItems.front());
  }
  listItem->object->SetActive(false);
  storyPanel->object->SetActive(false);
  AddPage();
}

// ---- the list

void NewsPopup::AddPage() {
  // With 7 articles, successive calls end at 3, 6 and 7; the last adds one entry and hides the
  // button.
  const size_t end = std::min(newsItems.size(), shownCount + pageSize);
  for (; shownCount < end; ++shownCount) {
    const Ref<SceneObject> entry = listItem->object->Copy(listItem->object->Parent());
    // The entry takes the place of the button and pushes it down, so entries stay in order and the
    // button stays last.
    entry->SetSiblingIndex(loadMore->SiblingIndex());
    // The original is inactive, and so is its copy. Activation may run AtEnable before the entry
    // has its article, which NewsListItem allows for.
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
  // Needs a featured article at the front. Initialise hides the card if there is none.
  const Shared<NewsDataItem>& featured = newsItems.front();
  TrackNews("Press", {"Feature Article", std::to_string(featured->id)});
  OpenNews(featured);
}

void NewsPopup::OnSocialButtonClicked(const std::string& network) {
  TrackNews("Outbound Link", {network});
  // Ignores case: "Youtube" matches the id "news_youtube". Without a match nothing opens, though
  // the event is recorded.
  for (const Row<DExternalLink> link : Data_Common::ExternalLinks())
    if (ToLower(link->id) == "news_" + ToLower(network)) link->LinkOut();
}

// ---- articles

void NewsPopup::OpenNews(const Shared<NewsDataItem>& item) {
  if (!item->IsLink()) return ShowNewsStory(item);
  TrackNews("Outbound Link", {"Article", item->url});
  if (!item->IsViewed()) item->MarkAsRead();  // the game doesn't see when the page is read
  Main::OpenExternalURL(item->url);
}

void NewsPopup::ShowNewsStory(const Shared<NewsDataItem>& item) {
  list->SetActive(false);
  storyPanel->object->SetActive(true);
  storyPanel->FillNewsPanel(item, /*hasOthers=*/newsItems.size() > 1);
}

// Skips articles that are just links, and continues at the other end of the list. Ends at the latest at the present article.
void NewsPopup::ShowAdjacent(int step) {
  const int count = int(newsItems.size());
  // The article in the panel comes from this list, so it is found. It isn't a link either, which
  // guarantees that the loop ends.
  int index = int(std::ranges::find(newsItems, storyPanel->CurrentItem()) - newsItems.begin());
  // Adding count keeps the index from going negative: with 4 articles, one step back from 0 gives
  // (0 - 1 + 4) % 4 = 3.
  do index = (index + step + count) % count;
  while (newsItems[size_t(index)]->IsLink());
  storyPanel->FillNewsPanel(newsItems[size_t(index)], /*hasOthers=*/true);
}

// ---- closing

bool NewsPopup::IsArticleOpen() const { return storyPanel->object->IsActive(); }

void NewsPopup::ButtonClose() {
  // With an article open, this button only goes back to the list, and HandleBackButton records
  // that as its own event.
  if (!IsArticleOpen()) TrackNews("Close", {});
  HandleBackButton();
}

void NewsPopup::HandleBackButton() {
  if (!IsArticleOpen()) return ClosePopup();
  Data_Common::Tracking().Event_Race()->LogEvent(
      {.category = {"News", "Article", std::to_string(storyPanel->CurrentItem()->id)}, .action = {"Press"}, .label = {"Back"}});
  storyPanel->object->SetActive(false);
  list->SetActive(true);
}

}  // namespace UI::Popups
