// What the panels of the editor show, and what an edit there does.

#include "base/client.h"
#include "base/const.h"
#include "base/setting.h"
#include "core/math.h"
#include "core/text.h"
#include "drama/dramaPlayer.h"
#include "drama/editor/dramaScene.h"
#include "screen/widget/fontStyle.h"

namespace {

using Kind = Property::Kind;

// The keys of the API table are the names of the commands. Both combos that offer commands are
// filled from here, so they show the same choice.
std::vector<std::string> AllCommands() {
  std::vector<std::string> names;
  for (const auto& [name, row] : setting().Get("setting/dramas/drama_cfg"_n)["API"_n]) {
    names.push_back(name.ToText());
  }
  return names;
}

// How many boxes an argument of this type has, and whether they hold numbers.
struct Boxes {
  // Matched as a whole against the type that a parameter states.
  std::string_view type;
  int count;
  bool areNumbers;
};
// "boolean" is not here, since AddArguments gives it a check box. A type that is neither here nor
// "boolean" gets no row, and its argument stays as it is.
constexpr Boxes kBoxes[] = {{"string", 1, false}, {"string2", 2, false}, {"string3", 3, false},
                            {"number", 1, true},  {"number2", 2, true},  {"number3", 3, true}};

// An argument of another type, as a changed command may have, shows as empty.
Table ToTexts(const Value& arg, const Boxes& boxes) {
  Table texts;
  for (int i = 1; i <= boxes.count; ++i) {
    // A single box shows the argument itself. Several boxes take its parts from 1 on, so "number3"
    // reads arg[1], arg[2] and arg[3].
    const Value& part = boxes.count == 1 ? arg : arg[i];
    texts.Push(part.IsNumber() || part.IsText() ? part.ToText() : "");
  }
  return texts;
}

// The way back from ToTexts. Texts are stored as typed, one box as a plain text and several as the
// table of all of them, empty ones included.
Value FromTexts(const Value& texts, const Boxes& boxes) {
  if (!boxes.areNumbers) return boxes.count == 1 ? texts[1] : texts;
  Table numbers;
  bool hasNumber = false;
  for (int i = 1; i <= boxes.count; ++i) {
    const Value number = text::ToNumber(texts[i].Text());
    hasNumber |= number.IsNumber();
    numbers.Push(number.Number());
  }
  // With no readable number in any box the argument becomes nothing, not a list of placeholders.
  // One readable box is enough to keep the whole list, so clearing a "number3" means clearing all
  // three boxes.
  if (!hasNumber) return {};
  return boxes.count == 1 ? numbers[1] : Value(numbers);
}

// What is said there, if the argument chooses a line.
std::string LineOf(std::string_view title, const Value& arg) {
  // Only these two titles mean that the argument is an Id in the table of dialogues. Other titles,
  // an argument that is not set and an Id without a row give an empty hint.
  const bool isLine = title == "对话Id" || title == "消息Id";
  const ChatDialogue* const line = isLine && arg ? ChatDialogue::kTable.Find(arg) : nullptr;
  constexpr int kMostCharacters = 13;
  return line ? text::utf8sub(PlainText(line->text), 1, kMostCharacters) : "";
}

// What the arguments are called that place a camera.
constexpr std::string_view kCameraTitles[] = {"源点", "水平角度", "垂直角度", "旋转角度"};

// By those titles; none for what the command does not have.
std::array<Value*, 4> CameraArgs(clsCmdData& cmd) {
  // The pointers lead into cmd.Args, so they hold only as long as the command stays where it is in
  // its list. Don't keep them past a change of CmdList.
  std::array<Value*, 4> args{};
  const DramaApi* const api = DramaApi::kTable.Find(cmd.Name);
  for (std::size_t i = 0; api && i < api->ParamDesc.size(); ++i) {
    const auto title = std::ranges::find(kCameraTitles, api->ParamDesc[i]);
    // The slot follows the title, not the place of the parameter. If a command has "垂直角度" as its
    // first parameter, args[2] points to cmd.Args[0].
    if (title != std::end(kCameraTitles)) args[title - kCameraTitles] = &cmd.Args[i];
  }
  return args;
}

}  // namespace

// Draws everything from m_Data again. Call it after a change of the chosen cut-scene, of the
// selection or of the list, because the rows hold copies of what they show.
void clsDramaScene::UpdateProp() {
  UpdateAllDramaProp();
  UpdateBaseProp();
  UpdateExtendProp();
}

void clsDramaScene::UpdateAllDramaProp() {
  std::vector<std::string> dramas, cmds;
  for (const auto& [name, drama] : m_Data.GetAllDramaData()) dramas.push_back(name);
  Table selected;
  if (const clsDramaData* const drama = m_Data.GetCurDrama()) {
    for (const clsCmdData& cmd : drama->CmdList) {
      cmds.push_back(cmd.Name);
      // One flag for each command, in the order of the list. The name has been pushed already, so
      // the size is the position counted from 1: with the second of three selected, the flags are
      // false, true, false.
      selected.Push(m_Data.IsSelected(static_cast<int>(cmds.size())));
    }
  }
  m_AllDramaProp.ShowProperty({{Kind::Combo, "剧情列表", m_Data.CurDramaName,
                                [this](const Value& name) {
                                  m_Data.ChooseDrama(std::string(name.Text()));
                                  UpdateProp();
                                },
                                dramas},
                               {Kind::List, "", selected,
                                [this](const Value& index) {
                                  // Asked at the moment of the click, since the row hands over
                                  // nothing but the index.
                                  const bool isMore = host().keys.IsKeyDown(Const::VK_CONTROL);
                                  m_Data.SelectCmd(index.Int(), isMore);
                                  UpdateProp();
                                },
                                cmds}});
}

void clsDramaScene::UpdateBaseProp() {
  // Each of these buttons acts and then has all panels drawn again, so the functions behind them
  // need not do it. What waits for an answer, as DelDrama does, must draw again itself afterwards.
  const auto button = [this](const char* caption, auto act) {
    return Property{Kind::Button, caption, {}, [this, act](const Value&) {
                      act();
                      UpdateProp();
                    }};
  };
  const clsDramaData* const edited = m_Data.GetCurDrama();
  // The chosen name is kept in m_CmdName and given back here, or each redraw would lose it.
  m_BaseProp.ShowProperty({{Kind::Combo, "指令列表", m_CmdName,
                            [this](const Value& name) { m_CmdName = name.Text(); }, AllCommands()},
                           button("增加指令",
                                  [this] {
                                    if (!m_CmdName.empty()) m_Data.AddCmd(m_CmdName);
                                  }),
                           button("删除当前选中指令", [this] { m_Data.DelCmds(); }),
                           button("预览当前剧情", [this] { Preview(); }),
                           button("复制当前相机参数到指令", [this] { CopyCameraInfo(); }),
                           button("预览当前指令相机参数", [this] { PreviewCameraInfo(); }),
                           button("删除当前剧情", [this] { DelDrama(); }),
                           {Kind::Edit, "重命名剧情", Table::List({m_Data.CurDramaName}),
                            [this](const Value& texts) {
                              // The panels are drawn again whether or not the name was accepted,
                              // so the box ends up with the name that is in force.
                              Notice(m_Data.RenameDrama(std::string(texts[1].Text())));
                              UpdateProp();
                            }},
                           {Kind::Check, "不允许跳过", edited ? edited->NotAllowSkip : Value(),
                            [this](const Value& isOn) {
                              // Looked up at the click and not captured, as there may be no
                              // current cut-scene and the choice may have changed.
                              clsDramaData* const changed = m_Data.GetCurDrama();
                              if (changed) changed->NotAllowSkip = isOn;
                            }}});
}

void clsDramaScene::UpdateExtendProp() {
  std::vector<Property> rows;
  if (const clsCmdData* const cmd = m_Data.GetCurCmd()) {
    rows.push_back({Kind::Combo, "指令", cmd->Name,
                    [this](const Value& name) {
                      // Args stay as they were, so the first value of the old command now stands
                      // under the first title of the new one. The redraw is what brings the new
                      // titles and boxes.
                      m_Data.GetCurCmd()->Name = name.Text();
                      UpdateProp();
                    },
                    AllCommands()});
    rows.push_back({Kind::Check, "阻塞执行", cmd->IsBlock,
                    [this](const Value& isOn) { m_Data.GetCurCmd()->IsBlock = isOn; }});
    // The callbacks of these rows use GetCurCmd() without asking whether there is one. They rely
    // on the panel being drawn again when the choice of a command changes.
    AddArguments(rows, *cmd);
  }
  m_ExtendProp.ShowProperty(rows);
}

void clsDramaScene::AddArguments(std::vector<Property>& rows, const clsCmdData& cmd) {
  const DramaApi* const api = DramaApi::kTable.Find(cmd.Name);
  if (!api) return;
  // A parameter needs both a title and a type to get a row. Its index is also the index in Args,
  // so skipped ones must still be counted.
  for (std::size_t i = 0; i < std::min(api->ParamDesc.size(), api->ParamType.size()); ++i) {
    const std::string& title = api->ParamDesc[i];
    const auto boxes = std::ranges::find(kBoxes, api->ParamType[i].Text(), &Boxes::type);
    if (api->ParamType[i] == "boolean"_n) {
      rows.push_back({Kind::Check, title, cmd.Args[i],
                      [this, i](const Value& isOn) { m_Data.GetCurCmd()->Args[i] = isOn; }});
    } else if (boxes != std::end(kBoxes)) {
      rows.push_back({Kind::Edit,
                      title,
                      ToTexts(cmd.Args[i], *boxes),
                      [this, i, boxes](const Value& texts) {
                        m_Data.GetCurCmd()->Args[i] = FromTexts(texts, *boxes);
                        // Shows what was really stored, so text that is no number vanishes, and
                        // lets the hint follow a new Id. The other panels show no arguments.
                        UpdateExtendProp();
                      },
                      {},
                      LineOf(title, cmd.Args[i])});
    }
  }
}

void clsDramaScene::CopyCameraInfo() {
  clsCmdData* const cmd = m_Data.GetCurCmd();
  if (!cmd) return;
  const auto translate = [](double x) { return math::Round(x, 2); };
  const Vec3 eye = host().camera.Eye();
  const ViewAngles angles = dramaPlayer().camera.GetCurCameraAngle(true);
  // In the order of kCameraTitles, because the loop below pairs both by index. Numbers are kept to
  // two decimals: 12.3456 becomes 12.35.
  const Value info[] = {Table::List({translate(eye.x), translate(eye.y), translate(eye.z)}),
                        translate(angles.H), translate(angles.V), translate(angles.R)};
  const std::array args = CameraArgs(*cmd);
  for (std::size_t i = 0; i < args.size(); ++i) {
    // A command that has only some of these arguments gets just those.
    if (args[i]) *args[i] = info[i];
  }
}

void clsDramaScene::PreviewCameraInfo() {
  clsCmdData* const cmd = m_Data.GetCurCmd();
  const std::array args = cmd ? CameraArgs(*cmd) : std::array<Value*, 4>();
  // All four must exist and be set. Without a current command all pointers are null, so that case
  // ends in the same notice, and the lines below can follow each pointer.
  if (!std::ranges::all_of(args, [](const Value* arg) { return arg && *arg; })) {
    return Notice("该指令没有相机相关参数");
  }
  dramaPlayer().camera.CameraUpdateTo3(Vec3::From(*args[0]),
                                       {args[1]->Number(), args[2]->Number(), args[3]->Number()},
                                       clsCameraMgr::DefulatViewDistance);
}
