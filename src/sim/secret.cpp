#include "sim/secret.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <sys/random.h>

#include "core/error.h"
#include "core/text.h"

namespace {

std::string Digest(std::string_view text, const std::string& salt) {
  constexpr int kRounds = 1000;
  unsigned char digest[32];
  const int done = PKCS5_PBKDF2_HMAC(text.data(), static_cast<int>(text.size()),
                                     reinterpret_cast<const unsigned char*>(salt.data()),
                                     static_cast<int>(salt.size()), kRounds, EVP_sha256(),
                                     sizeof digest, digest);
  Assert(done == 1, "no digest");
  return {std::begin(digest), std::end(digest)};
}

}  // namespace

std::string Secret::Invent() {
  unsigned char bytes[16];
  Assert(getentropy(bytes, sizeof bytes) == 0, "no random bytes");
  std::string digits;
  for (const unsigned char byte : bytes) digits += text::Format("%02x", {byte});
  return digits;
}

void Secret::Set(std::string_view text) {
  m_Salt = Invent();
  m_Digest = Digest(text, m_Salt);
}

bool Secret::Matches(std::string_view text) const {
  if (m_Digest.empty()) return false;
  return CRYPTO_memcmp(Digest(text, m_Salt).data(), m_Digest.data(), m_Digest.size()) == 0;
}
