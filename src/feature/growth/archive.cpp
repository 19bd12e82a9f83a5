#include "feature/growth/archive.h"

#include "base/client.h"
#include "base/messages.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/chat/chat.h"
#include "feature/growth/archiveRows.h"
#include "feature/growth/companionBadges.h"
#include "feature/growth/companionRows.h"
#include "feature/growth/stepView.h"
#include "host/gui/buttons.h"
#include "host/gui/label.h"
#include "link/networkMgr.h"
#include "record/mercenaryData.h"
#include "record/mercenaryMgr.h"
#include "record/userMgr.h"
#include "screen/widget/compBaseUI.h"

namespace {

class Archive : public Module {
 public:
  Archive();

  void Show(clsCompBaseUI& page, int companion);
  void ClearData() override { told = {}; }

 private:
  static void Ask(int companion) { for_caller().Send("s_get_mercenary_comment"_n, {companion}); }
  void ListOpinions(clsCompBaseUI& page) const;

  int m_Shown = 0;  // the companion whose page is open
  struct {
    int companion = 0;
    Table liked, newest;
  } told;
};

bool HasNewStory(const clsMercenaryData& companion) {
  return static_cast<bool>(MercenaryMgr().GetNewStorys()[companion.GetId()]);
}

Archive::Archive() {
  constexpr int kNewStory = 3;
  KEEP(c_get_mercenary_comment, told.companion, told.liked, told.newest);
  AnswerForCompanions(kNewStory, HasNewStory);
}

void Archive::Show(clsCompBaseUI& page, int companion) {
  constexpr double kNews = 30;  // seconds after which others may have written
  constexpr int kLongestComment = 40;
  Edit& words = page.Comp<Edit>("WordsEdit"_n);
  const bool isNew = !page.HasTimer("News"_n);
  if (isNew) {
    page.CreateTimer("News"_n, kNews, true, [this] { Ask(m_Shown); });
    words.On(UiEvent::OnChanged, [&words] { LimitWords(words, kLongestComment); });
  }
  if (isNew || m_Shown != companion) {
    m_Shown = companion;
    words.SetText("");
    Ask(companion);
  }
  MercenaryMgr().ForgetNewStory(companion);

  const BiographyRow* const story = BiographyRow::Of(companion);
  const bool isOpen = story && StageRecords().StarsOf(story->StageId.Int()) > 0;
  page.FillTexts(Table{{"Name", NameOfCompanion(companion)},
                       {"Story", isOpen ? story->Text
                                 : story ? text::Format("首次通关%s后，可以读到这位伙伴的故事",
                                                        {story->StageId->name})
                                         : ""}});
  ListOpinions(page);
  page.OnClick("SendBtn"_n, [&words, companion] {
    networkMgr().SendPto("s_mercenary_comment"_n, {"c_get_mercenary_comment"_n},
                         {.OnOk = [edit = Ref<Edit>(&words)] { edit->SetText(""); }},
                         {companion, text::trim_typed(words.GetText())});
  });
}

void Archive::ListOpinions(clsCompBaseUI& page) const {
  Table opinions;
  if (told.companion == m_Shown) opinions = told.liked;
  for (const auto& [place, opinion] : told.companion == m_Shown ? told.newest : Table()) {
    opinions.Push(opinion);
  }
  page.FillList("List"_n, "companion/opinion", opinions,
                [this](const clsCompBaseUI& row, const Value& opinion) {
                  const Value& author = opinion["Uid"_n];
                  row.Comp<Button>("LikeBtn"_n).SetEnabled(author != UserMgr().HEROUID);
                  row.OnClick("LikeBtn"_n, [companion = m_Shown, author] {
                    networkMgr().SendPto("s_mercenary_comment_like"_n,
                                         {"c_get_mercenary_comment"_n}, {}, {companion, author});
                  });
                });
}

}  // namespace

void AddArchive(Client& client) { client.Add<Archive>(); }

void ShowArchive(clsCompBaseUI& page, clsMercenaryData& companion) {
  Client::Current().Get<Archive>().Show(page, companion.GetId());
}
