#include "toolkit/assets/WebHelpers.h"
#include "core/QuonLog.h"
#include "engine/net/HttpRequest.h"

void WebHelpers::LoadImageFromUrl(const std::string& url, const ImageCallback& callback) {
  const engine::Ref<WebHelpers> instance = Instance();
  if (!instance) return;
  if (const auto found = instance->images.find(url); found != instance->images.end()) return callback(found->second.get());
  DownloadData(url, To(instance.Get(), [instance, url, callback](const std::string& file) {
    if (!instance) return;
    if (!instance->images.contains(url) && !file.empty())  // a parallel request may have stored it already
      if (auto image = engine::Texture::Decode({reinterpret_cast<const uint8_t*>(file.data()), file.size()}, url))
        instance->images[url] = std::move(image);
    const auto image = instance->images.find(url);
    callback(image == instance->images.end() ? nullptr : image->second.get());
  }));
}

void WebHelpers::ForgetImage(const std::string& url) {
  if (const engine::Ref<WebHelpers> instance = InstanceOrDefault()) instance->images.erase(url);
}

void WebHelpers::DownloadData(const std::string& url, const DataCallback& callback) {
  if (url.empty()) return callback("");
  if (const auto instance = Instance()) instance->StartRoutine(Download(url, callback));
}

engine::Routine WebHelpers::Download(std::string url, DataCallback callback) {
  const std::shared_ptr<engine::HttpRequest> request = engine::HttpRequest::Get(url);
  request->Send();
  co_await request;
  const bool isSuccess = request->Error().empty() && request->Status() == 200;
  if (!isSuccess)
    QuonLog::LogWarning("Download failed: " + url + ": " + request->Error() + " " + std::to_string(request->Status()));
  static const std::string noData;
  callback(isSuccess ? request->Body() : noData);
}
