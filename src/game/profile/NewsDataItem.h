#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>
#include "engine/core/Callback.h"
#include "engine/core/Color.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Value.h"

namespace engine {
class Texture;
}

// One article of the news: its text in sections, pictures and what its button does. An article lives on while its image is being
// downloaded, even if the list of news was replaced.
class NewsDataItem : public std::enable_shared_from_this<NewsDataItem> {
 public:
  // The numbers of both enumerations come from the server, which also calls DeepLink_Garage "Main".
  ENUM_IN_CLASS(ButtonActionType, None, ExternalLink, DeepLink_Store, DeepLink_Settings, DeepLink_Help, ExternalVideo,
      DeepLink_Garage, Main = DeepLink_Garage, DeepLink_Crew, DeepLink_Events, DeepLink_Home)
  ENUM_IN_CLASS(NewsType, None = -1, News = 10, Announcements = 12, Misc = 14, PatchNotes = 20, GameUpdates = 22, DevDiary = 24,
      Fun = 30, Competitions = 32, Spotlight = 34, Tips = 40, LetsPlays = 42, CarChallenge = 44, FanArt = 50, Showcase = 52,
      CarShowcase = 54, Community = 60, CommunityCar = 62, CommunityEventOpen = 63, CommunityEventClose = 64)
  using ImageCallback = engine::Callback<engine::Ref<engine::Texture>>;

  explicit NewsDataItem(const engine::Value& data);  // data: an entry of the server's news

  const int id;  // -1: the server sent none
  const bool featured;
  const bool isCritical;  // the player has to see it
  const NewsType category;
  const int64_t dateStamp;  // ticks
  const std::string title;
  const std::string featureSubtitle;
  const std::string thumbnailUrl;
  const std::string mainImageUrl;
  const std::string newsData;           // id of the car or event that the article is about
  const std::vector<std::string> body;  // paragraphs, and the addresses of images between them

  const ButtonActionType buttonAction;
  const std::string buttonCaption;
  const std::string buttonUrl;

  // If the article is a link, the game opens `url` instead of showing the body.
  bool IsLink() const { return isLink; }
  const std::string url;

  bool IsInlineImage(size_t index) const { return index < body.size() && body[index].starts_with("http"); }
  std::string GetDateString() const;  // "5 Hours Ago"
  std::string GetNewsTypeString() const;
  engine::Color GetNewsTypeColor() const;
  bool HasButtonAction() const;

  bool IsViewed() const { return viewed; }
  void MarkAsRead();  // informs the server, too

  void DownloadMainImage();
  // Passes on the downloaded image: at once, or when the running download ends. Null if there is no image. Only the last caller
  // during a download is called back.
  void GetMainImageTexture(const ImageCallback& callback);

 private:
  const bool isLink;
  bool viewed;
  bool isDownloadingImage = false;
  engine::Ref<engine::Texture> mainImageTexture;
  ImageCallback onMainImageDownloadFinished;
};
