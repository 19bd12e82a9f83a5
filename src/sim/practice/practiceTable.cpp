// What the table setting/practice may say. The server reads it as values: the table check holds it
// against this.

#include <algorithm>
#include <set>

#include "base/row/rowReader.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/skill/skillCfg.h"
#include "combat/skill/skillInfo.h"
#include "core/text.h"
#include "feature/activity/sevenDayRows.h"
#include "feature/growth/skillRows.h"
#include "feature/quest/questRow.h"
#include "record/sheetRows.h"
#include "record/userData.h"
#include "screen/scene/mapResRow.h"
#include "sim/practice/states.h"
#include "world/model/shapeRow.h"

namespace {

const VarInfo* FindVar(const ClassInfo& record, Name name) {
  for (const ClassInfo* info = &record; info; info = info->Parent()) {
    const auto var = std::ranges::find(info->Vars(), name, &VarInfo::name);
    if (var != info->Vars().end()) return &*var;
  }
  return nullptr;
}

// All other fields are what the client's record of that class has.
void ReadRecord(RowReader& in, const ClassInfo& record) {
  NameMap<Value> fields;
  in.Rest(fields);
  for (const auto& [name, value] : fields) {
    const VarInfo* const var = FindVar(record, name);
    if (!var) in.Complain(name, "unknown field");
    if (var && var->isNumber && !value.IsNumber()) in.Complain(name, "expected a number");
  }
}

struct CompanionFields {
  void Read(RowReader& in) {
    Id<MercenarySheetRow> id;
    std::vector<NameMap<Id<ItemRow>>> items;
    REQUIRED_FIELDS(in, id);
    FIELDS(in, items);
    ReadRecord(in, clsMercenaryData::Class());
  }
};

struct GrooveFields {
  void Read(RowReader& in) {
    int grooveid, groovelevel;
    Id<SkillInfo> skillid;
    REQUIRED_FIELDS(in, grooveid, groovelevel, skillid);
  }
};

// How many chapters the quests before that one ask for. Who begins there has seen no others.
int ChaptersBefore(const Id<QuestRow>& first) {
  int asked = 1;  // a new role's own way into the town
  std::set<int> before;
  for (const QuestRow* row = first.Find(); row && before.insert(row->id).second;
       row = row->Pre.Find()) {
    if (row->id == first.Int()) continue;
    for (const QuestRow::Target& target : row->Cond) {
      if (target.Type == "完成剧情") asked = std::max(asked, target.Id);
    }
  }
  return asked;
}

struct RoleFields {
  void Read(RowReader& in) {
    std::vector<std::pair<Id<ItemRow>, int>> Items;
    std::vector<Id<ItemRow>> Bodies, Runes, Ornaments;
    std::vector<CompanionFields> Mercenaries;
    Id<MercenarySheetRow> UseMid;
    std::vector<Id<SkillInfo>> Skills;
    std::vector<GrooveFields> Grooves;
    std::vector<Id<StageRow>> Cleared;
    Id<QuestRow> FirstQuest;
    Value Genes;
    NameMap<Value> Kept;  // what features keep of an account, by the name of their struct
    bool AllOpen, PushesSeen, Guided, HeadsGuild;
    int Level = 0, SeenChapters = 0, FinishDrama, Version, MLevel, Line, SkillLevel = 0,
        TalentLevel = 0, RuneLevel, OrnamentLevel, Suffixes, SoulStones, Force, ClearedLevel, Wars,
        ArenaRank;
    FIELDS(in, Items, Bodies, Runes, Ornaments, OrnamentLevel, Suffixes, SoulStones, Force,
           SkillLevel, TalentLevel, RuneLevel, Mercenaries, UseMid, Skills, Grooves, Cleared,
           ClearedLevel, Wars, ArenaRank, FirstQuest, Genes, AllOpen, PushesSeen, Guided,
           HeadsGuild, FinishDrama, SeenChapters, Version, MLevel, Line, Level);
    in.Field("States"_n, Kept);
    if (FirstQuest) {
      in.CheckLater("FirstQuest", [FirstQuest, SeenChapters, Level]() -> std::string {
        if (FirstQuest->MinLV > Level) return "the quest is for a higher level";
        const int asked = ChaptersBefore(FirstQuest);
        return asked == SeenChapters ? "" : "SeenChapters has to be " + std::to_string(asked);
      });
    }
    constexpr const char* kNoLevel = "skill_cfg has no such level";
    in.CheckLater("SkillLevel", [=] {
      const auto reaches = [=](int skill) { return SkillCfg::kTable->SkillAt(skill, SkillLevel); };
      return !SkillLevel || std::ranges::all_of(SkillsOf(UseMid.Int()), reaches) ? "" : kNoLevel;
    });
    in.CheckLater("TalentLevel", [=] {
      const auto reaches = [=](int gift) { return SkillCfg::kTable->GiftAt(gift, TalentLevel); };
      return !TalentLevel || std::ranges::all_of(TalentsOf(UseMid.Int()), reaches) ? "" : kNoLevel;
    });
    in.CheckLater("States", [Kept]() -> std::string {
      for (const auto& [name, state] : Kept) {
        if (!States::IsKept(name.Text())) return "no feature keeps " + name.Str();
      }
      return {};
    });
    ReadRecord(in, clsUserData::Class());
  }
};

struct GiftFields {
  void Read(RowReader& in) {
    Id<ItemRow> ItemId;
    int Count;
    REQUIRED_FIELDS(in, ItemId, Count);
    if (Count < 1) in.Complain("Count", "has to be 1 at least");
  }
};

struct MailTextId : RawRow {
  static const RowTable<MailTextId> kTable;
};
const RowTable<MailTextId> MailTextId::kTable("setting/mail_text_cfg");

// Whether there is one for each place in the text.
bool AreEnough(const Args& params, const Value& text) {
  return text::Format(text.Text(), params) ==
         text::Format(text.Text(), params, text::Missing::AsItStands);
}

struct MailFields {
  std::vector<Value> TitleParams, ContentParams;

  void Read(RowReader& in) {
    Id<MailTextId> TextId;
    int SurplusDay;
    std::string SenderName;
    std::vector<GiftFields> Reward;
    REQUIRED_FIELDS(in, TextId, SurplusDay, SenderName);
    FIELDS(in, TitleParams, ContentParams, Reward);
    in.CheckLater("TextId", [TextId, title = TitleParams, content = ContentParams] {
      const MailTextId* const text = TextId.Find();
      const bool isFilled = !text || (AreEnough(Args(title), text->fields["Title"_n]) &&
                                      AreEnough(Args(content), text->fields["Content"_n]));
      return isFilled ? "" : "its text has more places than it has parameters";
    });
  }
};
struct RewardMailFields : MailFields {
  RewardMailFields() { TitleParams = ContentParams = {"what they are for"}; }
};

struct GuildFields {
  void Read(RowReader& in) {
    std::string GuildName, ChairmanName, Notice;
    int Level;
    REQUIRED_FIELDS(in, GuildName, ChairmanName, Level);
    FIELDS(in, Notice);
  }
};

struct BulletinFields {
  void Read(RowReader& in) {
    std::string Title, Content;
    int Version;
    REQUIRED_FIELDS(in, Title, Content, Version);
  }
};

struct PracticeTable {
  static const OneRow<PracticeTable> kTable;

  void Read(RowReader& in) {
    RoleFields NewRole;
    std::map<std::string, RoleFields> Roles;
    std::vector<RoleFields> Visitors;
    std::vector<std::string> Neighbours;
    std::string NeighbourNews;
    std::map<std::string, std::vector<Vec2>> Growth;
    std::map<int, CompanionFields> Joins;
    std::vector<GuildFields> Guilds;
    std::vector<MailFields> Mails;
    NameMap<RewardMailFields> RewardMails;
    Id<MapResRow> CityId;
    int HostId, OpenFor, Places, Lines, PasswordRounds;
    std::string name;
    NameMap<std::string> Texts;
    std::map<int, NameMap<Value>> Looks;
    bool AsksFans;
    std::vector<std::pair<int, Id<ShapeRow>>> SwordShine;
    BulletinFields Bulletin;
    REQUIRED_FIELDS(in, HostId, name, OpenFor, Places, PasswordRounds, CityId, Lines, NewRole,
                    Looks, Texts);
    FIELDS(in, Roles, Neighbours, NeighbourNews, Growth, Visitors, Joins, Guilds, Mails,
           RewardMails, AsksFans, Bulletin, SwordShine);
    in.CheckWithin({"Places"}, 1);
    if (!in.Here()["NewRole"_n]["TypeId"_n])
      in.Complain("NewRole", "nobody logs in without TypeId");
    for (const std::string& neighbour : Neighbours) {
      if (!Roles.contains(neighbour)) in.Complain("Neighbours", "no role " + neighbour);
    }
    for (const auto& [quest, companion] : Joins) {
      in.CheckLater("Joins", [quest = quest] {
        return QuestRow::kTable.Find(quest) ? "" : "no quest " + std::to_string(quest);
      });
    }
    in.CheckLater("RewardMails", [RewardMails]() -> std::string {
      for (const SevenEdition& edition : SevenEdition::kTable) {
        if (!RewardMails.Has(edition.MailID)) return "nothing for " + edition.MailID.Str();
      }
      return {};
    });
  }
};
const OneRow<PracticeTable> PracticeTable::kTable("setting/practice");

}  // namespace
