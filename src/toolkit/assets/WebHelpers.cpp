#include "toolkit/assets/WebHelpers.h"
#include "core/QuonLog.h"
#include "engine/net/HttpRequest.h"

void WebHelpers::LoadImageFromUrl(const std::string& url, const ImageCallback& callback) {
  const engine::Ref<WebHelpers> me = Instance();
  if (!me) return;
  if (const auto known = me->images.find(url); known != me->images.end()) return callback(known->second.get());
  DownloadData(url, To(me.Get(), [me, url, callback](const std::string& file) {
    if (!me) return;
    if (!me->images.contains(url) && !file.empty())  // a parallel request may have stored it already
      if (auto image = engine::Texture::Decode({reinterpret_cast<const uint8_t*>(file.data()), file.size()}, url))
        me->images[url] = std::move(image);
    const auto image = me->images.find(url);
    callback(image == me->images.end() ? nullptr : image->second.get());
  }));
}

void WebHelpers::ForgetImage(const std::string& url) {
  if (const engine::Ref<WebHelpers> me = InstanceOrDefault()) me->images.erase(url);
}

void WebHelpers::DownloadData(const std::string& url, const DataCallback& callback) {
  if (url.empty()) return callback("");
  if (const auto me = Instance()) me->StartRoutine(Download(url, callback));
}

engine::Routine WebHelpers::Download(std::string url, DataCallback callback) {
  const std::shared_ptr<engine::HttpRequest> request = engine::HttpRequest::Get(url);
  request->Send();
  co_await request;
  const bool isThere = request->Error().empty() && request->Status() == 200;
  if (!isThere) QuonLog::LogWarning("Nothing from " + url + ": " + request->Error() + " " + std::to_string(request->Status()));
  static const std::string nothing;
  callback(isThere ? request->Body() : nothing);
}
