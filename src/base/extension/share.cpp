/*
 * Turns a request to share into one "share" call to the phone, after a row of checks that end it
 * early, some with a log line and some silently. The callback for the result is registered just
 * before that call; it logs the result and shows the player a message for two of the possible
 * texts.
 */
#include "base/extension/share.h"

#include <cstdlib>

#include "base/client.h"
#include "base/envConst.h"
#include "base/global.h"
#include "base/userHub.h"

namespace vorn_extools {

namespace {

constexpr int kText = 1;
constexpr int kImage = 2;
constexpr int kUrl = 3;

// 0 stands for an unknown type, which ShareWith refuses.
int TypeOf(const std::string& type) {
  if (type == "txt") return kText;
  if (type == "image") return kImage;
  return type == "url" ? kUrl : 0;
}

void SharedResultCallback(const Args& args) {
  const std::string result = args[1] ? args[1].ToText() : "分享失败";
  host().app.Log(result);
  const auto tell = [](const char* text) { UserHub().DispatchEvent("ShowMessage", {text, 1}); };
  if (result == "app未安装") tell("你还没有安装该应用哦~");
  if (result == "已复制") tell("已复制，可以粘贴给好友");
}

}  // namespace

bool CheckCanShare() {
  if (host().app.GetPlatform() == Platform::Android) return true;
  constexpr int kLastSystem = 10;
  const Value& system = EnvConst().PHONE_SYS_VER;
  // atoi stops at the first character that is no digit: "10.3" gives 10 and passes, "11.0" gives
  // 11 and does not. Text without a leading number gives 0, which counts as unable to share.
  const int major = std::atoi(system.ToText().c_str());
  return major > 0 && major <= kLastSystem;
}

// A desktop has no such system, but the window takes what is shared.
bool OffersShare() {
  return global().EnableShare && (host().app.GetPlatform() == Platform::Desktop || CheckCanShare());
}

void ShareWith(const std::string& platform, const std::string& type, const std::string& title,
               const std::string& content, const std::string& imageFile, const std::string& url) {
  App& app = host().app;
  if (!global().EnableShare) return;
  if (platform.empty()) return app.Log("分享没有提供分享平台");
  if (title.empty()) return app.Log("分享 标题都没??");
  const int shareType = TypeOf(type);
  if (shareType == 0) return app.Log("分享的类型参数错误");
  if (shareType == kText && content.empty()) return;
  if (shareType == kUrl && url.empty()) return;

  std::string image;
  if (shareType != kText) {
    if (imageFile.empty()) return app.Log("分享 图片路径有问题");
    // Only Android gets the directory in front of the name; elsewhere the phone receives the name
    // as the caller gave it.
    if (app.GetPlatform() == Platform::Android) image = host().files.WritableDir();
    image += imageFile;
  }
  host().phone.On("SharedResultCallback", SharedResultCallback);
  host().phone.Ask("share", {platform, shareType, title, content, image, url});
}

}  // namespace vorn_extools
