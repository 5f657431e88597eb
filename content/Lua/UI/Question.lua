-- A question with one or two answers, in front of everything else. Injected: box.
local net, answers = Orvex.CoreEntry.netMgr, {}

-- `answer` holds the button's text and what to call; without a text there is no such button.
local function Offer(button, answer)
    local has = (answer.text or '') ~= ''
    Panel.Part(box, 'Answers/' .. button):SetActive(has)
    if has then Panel.Text(box, 'Answers/' .. button .. '/Label', answer.text) end
    answers[button] = Panel.Later(answer.call)
end

-- Whoever taps twice hasn't read the question that the first tap has brought.
local rest
local function Rest()
    local taps = Panel.Part(box, 'Answers'):GetComponent('CanvasGroup')
    if rest then rest:Kill(false) end
    taps.blocksRaycasts = false
    rest = Tween.Wait(0.4):SetUnscaled():SetOwner(box):OnDone(function() taps.blocksRaycasts = true end)
end

-- The client takes no lost link up again while a question is open, and its answer would be lost. So one with two answers
-- ends with the link: whoever has asked asks again. One with a single answer stays, for that may lead away from here.
local endsWithLink
function Update()
    if endsWithLink and not net:IsNetConnectted() then self:Close() end
end

function Ask(title, words, ok, cancel)
    Panel.Text(box, 'Title', title)
    Panel.Text(box, 'Message', words)
    Offer('OK', ok)
    Offer('Cancel', cancel)
    Rest()
    endsWithLink = net:IsNetConnectted() and (cancel.text or '') ~= ''
end

function Awake()
    for _, button in ipairs {'OK', 'Cancel'} do
        Panel.Click(box, 'Answers/' .. button, function()
            local call = answers[button]
            self:Close()  -- first, for the answer may ask the next question
            if call then call() end
            Community.Ask()
        end)
    end
end
