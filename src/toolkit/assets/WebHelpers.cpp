#include "toolkit/assets/WebHelpers.h"
#include "core/QuonLog.h"
#include "engine/net/HttpRequest.h"

void WebHelpers::LoadImageFromUrl(const std::string& url, const ImageCallback& callback) {
  const engine::Ref<WebHelpers> instance = Instance();
  if (!instance) return;
  if (const auto found = instance->images.find(url); found != instance->images.end()) return callback(found->second.get());
  DownloadData(url, To(instance.Get(), [instance, url, callback](const std::string& file) {
    if (instance) callback(instance->StoreImage(url, file));  // null if the game is being closed
  }));
}

engine::Ref<engine::Texture> WebHelpers::StoreImage(const std::string& url, const std::string& file) {
  if (const auto found = images.find(url); found != images.end()) return found->second.get();  // a parallel request was faster
  if (file.empty()) return nullptr;
  engine::Owned<engine::Texture> image = engine::Texture::Decode({reinterpret_cast<const uint8_t*>(file.data()), file.size()}, url);
  if (!image) return nullptr;
  return images.emplace(url, std::move(image)).first->second.get();
}

void WebHelpers::ForgetImage(const std::string& url) {
  if (const engine::Ref<WebHelpers> instance = InstanceOrDefault()) instance->images.erase(url);
}

void WebHelpers::DownloadData(const std::string& url, const DataCallback& callback) {
  if (url.empty()) return callback("");
  if (const auto instance = Instance()) instance->StartRoutine(Download(url, callback));
}

engine::Routine WebHelpers::Download(std::string url, DataCallback callback) {
  const auto request = engine::HttpRequest::Get(url);
  request->Send();
  co_await request;
  const bool isSuccess = request->Error().empty() && request->Status() == 200;
  if (!isSuccess)
    QuonLog::LogWarning("Download failed: " + url + ": " + request->Error() + " " + std::to_string(request->Status()));
  if (isSuccess) callback(request->Body());
  else callback("");
}
