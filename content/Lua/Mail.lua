-- Tells that items wait in the mail.
Panel.News('UIMail', function() return Orvex.PlayerData.Instance.MailDataMgr:MainRed() end, 'GE_GetMailResult',
           'GE_OpenMailResult', 'GE_GetMailItemResult', 'GE_DelMail')
