#pragma once

#include <vector>

#include "base/keyedTimers.h"
#include "base/row/rowTable.h"
#include "core/pool.h"
#include "host/gui/sprites.h"

class clsBaseFighter;
struct EffectRow;
struct SkillInfo;

// A named move: setting/skill_name_cfg.
struct MoveTipRow {
  static const RowTable<MoveTipRow> kTable;
  void Read(RowReader& in);
  // The one that plays this clip, or any; or none.
  static const MoveTipRow* Find(int captain, Name clip = {});

  int TypeId = 0;                // the captain whose move it is
  std::vector<Name> ActionName;  // its animations
  Id<EffectRow> ResName;         // the flash of its name
  std::vector<Name> CmdList;     // the commands that lead to it
  Name NewRes;                   // the icon that they fold into
  bool IsOneKey = false;         // the move button repeats it
  Name OneRes;                   // and shows this picture
};

// The hero's last commands as a row of icons on the HUD. Those that complete a move fold into one.
// Each change waits until the icons are at rest.
class MoveTips {
 public:
  explicit MoveTips(clsBaseFighter& owner) : m_Owner(owner) {}

  // The command has led to that animation.
  void CheckSkillActionTips(Name ActionName, Name CurCmd);
  void Remove();

  const SkillInfo* m_CurSkill = nullptr;  // what the move button repeats

 private:
  struct Entry {
    Name Cmd, icon;
    const MoveTipRow* folds = nullptr;  // instead of an icon of its own
  };
  struct Icon {
    Ref<Sprite> Img;
    Name Cmd;
  };

  void OfferOneKey(const MoveTipRow& move);
  Ref<Node> Row() const;  // none where no tips show

  void AddCmdTips(const Entry& entry);
  void DoCmdTips();
  void ShowIcon(const Entry& entry);
  std::size_t CountMatches(const MoveTipRow& move) const;
  void CleanCmdTips(const MoveTipRow& move);
  void CleanCmdTipsEnd(const MoveTipRow& move);

  clsBaseFighter& m_Owner;
  PoolVector<Entry> m_CmdTipsQueue;
  PoolVector<Icon> m_CurCmdTips;  // the oldest first
  Ref<Flash> m_SkillTips, m_AddTipsEff, m_DelTipsEff;
  KeyedTimers m_Timers;  // one runs while the icons move
};
