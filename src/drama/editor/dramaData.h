#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "core/value.h"

// A command of a cut-scene that is being edited. What its file does not say is nothing.
struct clsCmdData {
  std::string Name;
  Value IsBlock;
  std::array<Value, 15> Args;
};

struct clsDramaData {
  std::string ToText() const;  // of its file
  bool IsSaved() const { return ToText() == saved; }

  std::vector<clsCmdData> CmdList;
  Value NotAllowSkip;
  std::string saved;  // empty if it has no file yet
};

// The cut-scenes of setting/dramas as their editor holds them, and what is chosen there. Positions
// of commands count from 1, and 0 is none. What can fail gives the reason, or an empty text.
class clsDramaDataMgr {
 public:
  // Reads the folder anew, but keeps what has not been saved. Gives the names of the files that
  // are no plain literals: they are left alone.
  std::vector<std::string> LoadDrama();
  std::string SaveDrama();
  void SaveAll();
  std::string AddDrama(const std::string& Name);  // or goes to the one of that name
  std::string RenameDrama(const std::string& Name);
  std::string DelDrama();  // with its file
  void ClearDrama() { m_AllDrama.clear(); }
  const std::map<std::string, clsDramaData>& GetAllDramaData() const { return m_AllDrama; }
  static std::string PathOf(const std::string& Name);

  clsDramaData* GetCurDrama();  // or none, as below
  clsCmdData* GetCurCmd();
  void ChooseDrama(const std::string& Name);

  // A click on a command. With `IsMore` it joins those that are selected, or leaves them.
  void SelectCmd(int Index, bool IsMore);
  bool IsSelected(int Index) const;

  void AddCmd(const std::string& Name);
  void MoveCmd(int Step);  // the only selected one
  void CopyCmds();
  void PasteCmds();
  void DelCmds();

  std::string CurDramaName;
  int CurCmdIndex = 0;
  std::vector<int> CurSelectCmdIndexs;  // as they were clicked

 private:
  bool Read(const std::string& Name);
  std::string WhyNot(const std::string& Name) const;  // as the name of a new file

  std::map<std::string, clsDramaData> m_AllDrama;
  std::vector<clsCmdData> m_CopyCmds;
};
