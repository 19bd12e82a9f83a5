#include "core/textData.h"

#include <cstddef>
#include <vector>

#include "core/interned.h"
#include "core/pool.h"

namespace {

// Open addressing over all interned texts. They live as long as the process.
class Interned {
 public:
  Interned() : m_Slots(1u << 12) { Put(&TextData::empty); }

  const TextData* Find(std::string_view text, std::uint32_t hash) const {
    for (std::size_t i = hash & Mask();; i = (i + 1) & Mask()) {
      const TextData* data = m_Slots[i];
      if (!data || (data->hash == hash && data->View() == text)) return data;
    }
  }

  const TextData* Add(std::string_view text, std::uint32_t hash) {
    if (++m_Count * 2 > m_Slots.size()) Grow();
    TextData* data = TextData::Make(text, hash);
    data->interned = true;
    Put(data);
    return data;
  }

  std::size_t Count() const { return m_Count; }

 private:
  std::size_t Mask() const { return m_Slots.size() - 1; }

  void Put(const TextData* data) {
    std::size_t i = data->hash & Mask();
    while (m_Slots[i]) i = (i + 1) & Mask();
    m_Slots[i] = data;
  }

  void Grow() {
    std::vector<const TextData*> old(m_Slots.size() * 2);
    old.swap(m_Slots);
    for (const TextData* data : old) {
      if (data) Put(data);
    }
  }

  std::vector<const TextData*> m_Slots;
  std::size_t m_Count = 0;
};

Interned& AllInterned() {
  static Interned* const interned = new Interned;
  return *interned;
}

std::size_t BytesOfText(std::size_t size) { return offsetof(TextData, chars) + size + 1; }

}  // namespace

constinit TextData TextData::empty{.refs = 1, .interned = true};

TextData* TextData::Make(std::string_view text, std::uint32_t hash) {
  auto* data = static_cast<TextData*>(pool::Take(BytesOfText(text.size())));
  data->refs = 1;
  data->size = static_cast<std::uint32_t>(text.size());
  data->hash = hash;
  data->interned = false;
  if (!text.empty()) std::memcpy(data->chars, text.data(), text.size());
  data->chars[text.size()] = 0;
  return data;
}

void TextData::Free() const noexcept { pool::Give(const_cast<TextData*>(this), BytesOfText(size)); }

const TextData* TextData::Intern(std::string_view text) {
  const std::uint32_t hash = HashText(text);
  const TextData* found = AllInterned().Find(text, hash);
  return found ? found : AllInterned().Add(text, hash);
}

const TextData* TextData::FindInterned(std::string_view text) {
  return AllInterned().Find(text, HashText(text));
}

std::size_t CountInternedNames() { return AllInterned().Count(); }
