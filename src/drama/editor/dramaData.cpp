/*
 * Keeps the cut-scenes being edited in memory by name, and turns them into the text of their files
 * and back. Most operations work on the chosen cut-scene and the chosen commands, whose numbers
 * count from 1, with 0 for none. The text last read or written is kept in saved; while that is
 * empty, the cut-scene has no file of its own. Operations that return a string give the reason of
 * a failure, or an empty one on success.
 */
#include "drama/editor/dramaData.h"

#include <algorithm>

#include "base/client.h"
#include "base/setting.h"
#include "base/tableText.h"

namespace {

Value ArgKey(std::size_t i) { return "Arg" + std::to_string(i + 1); }

}  // namespace

std::string clsDramaData::ToText() const {
  Table file;
  for (const clsCmdData& cmd : CmdList) {
    Table record;
    record.Set("Name", cmd.Name);
    record.Set("IsBlock", cmd.IsBlock);
    for (std::size_t i = 0; i < cmd.Args.size(); ++i) {
      // Arguments without a value are left out but the others keep their number: with the first
      // and third set, the record has Arg1 and Arg3.
      if (cmd.Args[i]) record.Set(ArgKey(i), cmd.Args[i]);
    }
    file.Push(record);
  }
  file.Set("NotAllowSkip", NotAllowSkip);
  return "return " + table::serialize(file);
}

// ---- Files

std::string clsDramaDataMgr::PathOf(const std::string& Name) {
  return "script/setting/dramas/" + Name + ".cfg";
}

std::vector<std::string> clsDramaDataMgr::LoadDrama() {
  // Saved ones are dropped to be read afresh. Those with changes stay, and the loop below does not
  // read over them.
  std::erase_if(m_AllDrama, [](const auto& entry) { return entry.second.IsSaved(); });
  std::vector<std::string> failed;
  for (const std::string& name : setting().TablesIn("setting/dramas")) {
    const bool isOther = name == "drama_cfg" || name.find('/') != name.npos;
    if (!isOther && !m_AllDrama.contains(name) && !Read(name)) failed.push_back(name);
  }
  // The chosen one may have lost its file since.
  if (!GetCurDrama()) CurDramaName.clear();
  return failed;
}

bool clsDramaDataMgr::Read(const std::string& Name) {
  // Filled apart from the list, so a file that fails halfway leaves the list as it was.
  clsDramaData drama;
  try {
    const Value file = table::load(PathOf(Name));
    drama.NotAllowSkip = file["NotAllowSkip"];
    for (int i = 1; file[i]; ++i) {
      if (!file[i].IsTable()) return false;
      clsCmdData& cmd = drama.CmdList.emplace_back();
      cmd.Name = file[i]["Name"].Text();
      cmd.IsBlock = file[i]["IsBlock"];
      for (std::size_t arg = 0; arg < cmd.Args.size(); ++arg) cmd.Args[arg] = file[i][ArgKey(arg)];
    }
  } catch (const AssertError&) {
    return false;
  }
  // Kept as ToText() writes it, which may differ from the layout in the file.
  drama.saved = drama.ToText();
  m_AllDrama[Name] = drama;
  return true;
}

std::string clsDramaDataMgr::SaveDrama() {
  clsDramaData* const drama = GetCurDrama();
  if (!drama) return "保存失败！[当前没有选中剧情]";
  const std::string path = PathOf(CurDramaName), text = drama->ToText();
  // A new or renamed cut-scene must not overwrite a file that is already there. After its first
  // save it may, since the file is then its own.
  if (drama->saved.empty() && host().files.Exists(path)) return "同名文件已存在";
  if (!host().files.Write(path, text)) return "文件打开失败";
  drama->saved = text;
  return {};
}

void clsDramaDataMgr::SaveAll() {
  for (const auto& [name, drama] : m_AllDrama) {
    if (drama.IsSaved()) continue;
    // SaveDrama() works on the chosen one, so each has to be chosen in turn.
    CurDramaName = name;
    SaveDrama();
  }
}

std::string clsDramaDataMgr::WhyNot(const std::string& Name) const {
  if (Name.empty() || Name[0] == '.' || Name.find('/') != Name.npos || !Files::IsSafe(Name)) {
    return "名字不能用作文件名";
  }
  // Both places count: a new cut-scene has no file yet, and a file that could not be read is not
  // in the list.
  const bool isTaken = m_AllDrama.contains(Name) || host().files.Exists(PathOf(Name));
  return isTaken ? "同名文件已存在" : "";
}

std::string clsDramaDataMgr::AddDrama(const std::string& Name) {
  // A name already in the list is simply chosen.
  if (!m_AllDrama.contains(Name)) {
    if (std::string reason = WhyNot(Name); !reason.empty()) return reason;
    m_AllDrama[Name];
  }
  ChooseDrama(Name);
  return {};
}

// The file of the old name stays.
std::string clsDramaDataMgr::RenameDrama(const std::string& Name) {
  if (!GetCurDrama()) return {};
  if (std::string reason = WhyNot(Name); !reason.empty()) return reason;
  // The key can be changed only while the entry is out of the map; its content is not copied.
  auto renamed = m_AllDrama.extract(CurDramaName);
  renamed.key() = Name;
  // Under the new name it has no file yet, so SaveDrama() checks for a clash and DelDrama()
  // removes none.
  renamed.mapped().saved.clear();
  m_AllDrama.insert(std::move(renamed));
  CurDramaName = Name;
  return {};
}

std::string clsDramaDataMgr::DelDrama() {
  if (!GetCurDrama()) return {};
  const std::string name = CurDramaName, path = PathOf(name);
  const bool hasFile = !GetCurDrama()->saved.empty();
  if (hasFile && !host().files.Remove(path)) return "文件删除失败";
  // If the file is still there after its removal, its content is read again and the changes in
  // memory are lost.
  if (hasFile && host().files.Exists(path)) {
    Read(name);
    return "安装包内的文件不能删除";
  }
  m_AllDrama.erase(name);
  CurDramaName.clear();
  return {};
}

// ---- What is chosen

clsDramaData* clsDramaDataMgr::GetCurDrama() {
  const auto drama = m_AllDrama.find(CurDramaName);
  return drama == m_AllDrama.end() ? nullptr : &drama->second;
}

clsCmdData* clsDramaDataMgr::GetCurCmd() {
  clsDramaData* const drama = GetCurDrama();
  // A number beyond the end, perhaps kept from a longer cut-scene, gives null like 0 does.
  const bool isThere =
      drama && CurCmdIndex > 0 && std::cmp_less_equal(CurCmdIndex, drama->CmdList.size());
  return isThere ? &drama->CmdList[CurCmdIndex - 1] : nullptr;
}

void clsDramaDataMgr::ChooseDrama(const std::string& Name) {
  CurDramaName = Name;
  CurSelectCmdIndexs.clear();
}

bool clsDramaDataMgr::IsSelected(int Index) const {
  return Index == CurCmdIndex || std::ranges::count(CurSelectCmdIndexs, Index) > 0;
}

void clsDramaDataMgr::SelectCmd(int Index, bool IsMore) {
  // With IsMore a second click takes the command out again. Of 2 and 5, with 5 current, taking out
  // 5 makes 2 current; taking out 2 as well leaves 0.
  if (IsMore && IsSelected(Index)) {
    std::erase(CurSelectCmdIndexs, Index);
    if (Index == CurCmdIndex)
      CurCmdIndex = CurSelectCmdIndexs.empty() ? 0 : CurSelectCmdIndexs.back();
    return;
  }
  if (!IsMore) CurSelectCmdIndexs.clear();
  CurSelectCmdIndexs.push_back(Index);
  CurCmdIndex = Index;
}

// ---- Commands

void clsDramaDataMgr::AddCmd(const std::string& Name) {
  if (GetCurDrama()) GetCurDrama()->CmdList.push_back({.Name = Name});
}

void clsDramaDataMgr::MoveCmd(int Step) {
  clsCmdData* const cmd = GetCurCmd();
  if (!cmd || CurSelectCmdIndexs.size() > 1) return;
  // Moved on trial, so that GetCurCmd() checks the bounds: from 3 of 3 a step of 1 gives 4, finds
  // nothing and is taken back.
  CurCmdIndex += Step;
  clsCmdData* const other = GetCurCmd();
  if (!other) {
    CurCmdIndex -= Step;
    return;
  }
  std::swap(*cmd, *other);
  if (!CurSelectCmdIndexs.empty()) CurSelectCmdIndexs = {CurCmdIndex};
}

void clsDramaDataMgr::CopyCmds() {
  const clsDramaData* const drama = GetCurDrama();
  if (!drama || CurSelectCmdIndexs.empty()) return;
  m_CopyCmds.clear();
  // Goes through the list and not the selection, so the copies keep the order of the cut-scene
  // whatever the order of the clicks.
  for (std::size_t i = 0; i < drama->CmdList.size(); ++i) {
    if (std::ranges::count(CurSelectCmdIndexs, i + 1)) m_CopyCmds.push_back(drama->CmdList[i]);
  }
}

void clsDramaDataMgr::PasteCmds() {
  clsDramaData* const drama = GetCurDrama();
  // The copies stay, so they can be pasted again or into another cut-scene.
  if (drama) drama->CmdList.insert(drama->CmdList.end(), m_CopyCmds.begin(), m_CopyCmds.end());
}

void clsDramaDataMgr::DelCmds() {
  clsDramaData* const drama = GetCurDrama();
  if (!drama || CurSelectCmdIndexs.empty()) return;
  // From the end, because erasing shifts what follows: with 2 and 4 selected, 4 goes first and 2
  // is still the second.
  for (std::size_t i = drama->CmdList.size(); i > 0; --i) {
    if (std::ranges::count(CurSelectCmdIndexs, i))
      drama->CmdList.erase(drama->CmdList.begin() + i - 1);
  }
  // The old numbers would now point at other commands.
  CurSelectCmdIndexs.clear();
  CurCmdIndex = 0;
}
