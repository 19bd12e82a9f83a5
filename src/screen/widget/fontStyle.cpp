#include "screen/widget/fontStyle.h"

#include "base/client.h"
#include "base/setting.h"
#include "core/text.h"

namespace {

constexpr int kPlain = 0, kOutlined = 1;  // draw types

Value FindStyle(std::string_view name) { return setting().Get("setting/font_style_cfg"_n)[name]; }

}  // namespace

void SetFontStyle(const Ref<Label>& label, Name style) {
  const Value row = FindStyle(style.Text());
  if (!row) return host().app.LogError("no font style " + style.Str());  // it stays plain
  const Value& edge = row["Edge"_n];
  label->SetColor(row["Color"_n].Int());
  label->SetSecondColor(edge.Int());
  label->SetDrawType(edge ? kOutlined : kPlain);
}

void MatchFontStyle(const Ref<Label>& label, std::string_view text) {
  PoolString markup;
  for (std::size_t end; (end = text.find(']')) != text.npos; text.remove_prefix(end + 1)) {
    const std::size_t begin = text.rfind('[', end);
    const Value row =
        begin == text.npos ? Value() : FindStyle(text.substr(begin + 1, end - begin - 1));
    markup += text.substr(0, row ? begin : end + 1);
    if (row) {
      markup +=
          text::FormatInPlay("#c%06x#t%d", {row["Color"_n], row["Edge"_n] ? kOutlined : kPlain});
    }
  }
  label->SetText(markup.append(text));
}

std::string PlainText(std::string_view typed) {
  std::string plain;
  for (const char c : typed) {
    if (c == '#') {
      plain += "＃";
    } else if (c == '[') {
      plain += "［";
    } else if (c == ']') {
      plain += "］";
    } else {
      plain += c;
    }
  }
  return plain;
}
