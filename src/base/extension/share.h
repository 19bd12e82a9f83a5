#pragma once

#include <string>

namespace vorn_extools {

// A picture made only to be shared, in the writable directory.
inline constexpr const char* _KTempFileName = "share/tempImage.png";

bool CheckCanShare();
bool OffersShare();  // whether buttons that share are shown

// Shares in another app. The type is "txt", "image" or "url"; the last two need an image, a file in
// the writable directory. What lacks something is only logged.
void ShareWith(const std::string& platform, const std::string& type, const std::string& title,
               const std::string& content, const std::string& imageFile = "",
               const std::string& url = "");

}  // namespace vorn_extools
