// Dialogues and speech bubbles.

#include "base/client.h"
#include "base/const.h"
#include "base/debugPrint.h"
#include "core/math.h"
#include "core/text.h"
#include "drama/actors.h"
#include "drama/command/dramaStep.h"
#include "drama/dramaPlayer.h"
#include "drama/talk/chatDialogue.h"
#include "drama/talk/monsterDesc.h"
#include "record/sheetRows.h"
#include "record/userMgr.h"
#include "screen/widget/resMgr.h"
#include "world/object/clsSceneObj.h"
#include "world/overhead/hpStrandComp.h"

namespace {

// A dialogue takes the place of the one before it. False if there is to be none.
bool BeginTalk(DramaStep& step) {
  step.player.talks.Put("chat"_n, step.done);
  if (step.isSkipped) step.done();
  return !step.isSkipped;
}

// Before the face of the actor.
void FocusOn(const clsSceneObj& actor, double ViewDistance, double VAngle, double RAngle) {
  const Ref<SceneNode> centre = actor.GetEntity()->Child("center"_n);
  const Vec3 target = centre ? centre->WorldPosition() : actor.GetEntity()->WorldPosition();
  const double yaw = actor.GetRotationY() + Const::PI, roll = math::Radians(RAngle);
  const Vec3 way{std::sin(yaw) * ViewDistance, std::tan(math::Radians(VAngle)) * ViewDistance,
                 std::cos(yaw) * ViewDistance};
  host().camera.LookAt(target + way, target, {0, std::cos(roll), std::sin(roll)});
  host().camera.Cut(actor.GetEntity());
}

void ShowChatDialogue(DramaStep& step, Name ResName, std::string_view speaker,
                      Id<ChatDialogue> MsgId, bool IsRight, std::optional<Vec2> /*Pos*/,
                      Name Anima1, Name Anima2, double DelayTime, bool AutoNext, bool bLockCamera,
                      Name TargetName, double ViewDistance, double VAngle, double RAngle) {
  if (!BeginTalk(step)) return;
  auto view = clsChatDialogue::CreateChatDialogue({ResName, std::string(speaker), Anima1, Anima2},
                                                  {MsgId, IsRight, DelayTime, AutoNext, step.done});
  view->SetPosition(0, 500);
  view->Show("BgImage"_n, false);
  for (const Name part : {"BgImage"_n, "BtnBlock"_n}) view->Comp(part).SetPosition(640, -140);
  step.AddView(std::move(view));

  if (!bLockCamera || TargetName.Empty()) return;
  const clsSceneObj* const actor = FindActor(TargetName);
  if (actor && actor->GetEntity()) return FocusOn(*actor, ViewDistance, VAngle, RAngle);
  XDEBUG("drama"_n,
         text::Format("剧情指令【显示指定对话框】中的锁定镜头参数错误，找不到名字为【%s】的目标",
                      {TargetName}));
}

void ShowOtherChatDialogue(DramaStep& step, int UiType, Id<ChatDialogue> MsgId, bool IsRight,
                           std::optional<Vec2> Pos, double DelayTime, bool AutoNext) {
  if (!BeginTalk(step)) return;
  step.AddView(clsChatDialogue::CreateOtherChatMsg(
      UiType, {MsgId, IsRight, DelayTime, AutoNext, step.done}, Pos));
}

// Without a time it stays until the next one; who waits for its end gives it a few seconds.
void ShowChatDialogueHideByTime(DramaStep& step, Id<ChatDialogue> MsgId, bool IsRight,
                                std::optional<Vec2> Pos, double DelayTime) {
  constexpr double kAwaited = 3;
  if (!BeginTalk(step)) return;
  if (DelayTime <= 0 && step.isAwaited) DelayTime = kAwaited;
  step.AddView(clsChatDialogue::CreateHideByTimeChatDialogue(
      {MsgId, IsRight, DelayTime, true, step.done}, Pos));
}

// ---- A monster's lines

std::string MonsterLine() {
  const auto& lines = MonsterDialogue::kTable;
  if (lines.Size() == 0) return {};
  auto line = lines.begin();
  for (int skip = host().time.Random(0, static_cast<int>(lines.Size()) - 1); skip > 0; --skip) {
    ++line;
  }
  return UserMgr().FillHeroName((*line).text);
}

void ShowDialogue(DramaStep& step, Id<MonsterSheetRow> id, int Time) {
  if (step.isSkipped || !id) return step.done();
  step.player.talks.Put("monster"_n, step.done);
  const MonsterSheetRow* const monster = FindDramaMonster(id);
  if (!monster) return step.done();

  const clsCompBaseUI& view = step.ShowView("drama/dialogueView");
  const Hold<Sprite> portrait = resMgr().CreateSpriteByPath("res/head/halfportrait00.png");
  portrait->SetPosition(0, -174);
  view.Comp("PanelIcon"_n).AddChild(portrait);
  view.SetText("LabelName"_n, "#l5#c00fffc#b#t1" + monster->fields["Name"_n].ToText());
  view.SetText("LabelMsg"_n, MonsterLine());
  view.OnClick("BtnHide"_n, step.done);
  const auto tell = [&view](int left) {
    view.SetText("LabelTips"_n, text::Format("#c3ad848#t1自动关闭%dS", {left}));
  };
  tell(Time);
  step.Every(1, [tell, left = Time, done = step.done]() mutable {
    if (--left <= 0) return done();
    tell(left);
  });
}

// ---- Speech bubbles

void ShowChat(DramaStep& step, Name alias, Id<ChatDialogue> MsgId) {
  const clsSceneObj* const actor = FindActor(alias, "冒泡消息");
  const ChatDialogue* const line = MsgId.Find();
  clsHpStrandComp* const bar = actor ? actor->GetCompObj<clsHpStrandComp>() : nullptr;
  if (actor && !line) {
    XDEBUG("drama"_n, text::Format("未配置剧情名字[%s]的怪要消息Id[%d],剧情[冒泡消息]指令未执行",
                                   {alias, MsgId.Key()}));
  } else if (bar) {
    bar->Chat(line->text, true);
    PlayVoice(MsgId);
  }
  step.done();
}

void CleanChat(DramaStep& step, Name alias) {
  const clsSceneObj* const actor = FindActor(alias, "冒泡消息");
  clsHpStrandComp* const bar = actor ? actor->GetCompObj<clsHpStrandComp>() : nullptr;
  if (bar) bar->StopChat();
  step.done();
}

}  // namespace

void AddTalkCommands(RuleBook<DramaStep>& book) {
  book.Add<ShowChatDialogue>("显示对话框",
                             {"", "", {}, false, {}, "", "", 0, false, false, "", 500, 0, 0});
  book.Add<ShowOtherChatDialogue>("显示类似主界对话框", {0, {}, false, {}, 0, false});
  book.Add<ShowChatDialogueHideByTime>("显示倒计时消失小精灵对话框", {{}, false, {}, 0});
  book.Add<ShowDialogue>("显示对白", {{}, 3});
  book.Add<ShowChat>("冒泡消息", {"", {}});
  book.Add<CleanChat>("隐藏冒泡消息", {""});
  book.Add<ShowMonsterDescView>("显示怪物介绍界面", {{}, "", 2});
}
