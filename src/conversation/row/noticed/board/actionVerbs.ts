/** What a task asks to be done, as parts of patterns. The local server reads them too, so this imports nothing. */

export const englishActions =
  'send|share|submit|finish|finalize|deliver|prepare|review|check|update|create|write|draft|book|schedule|call|contact|follow up|pay|order|buy|fix|test|approve|publish|upload|complete|organize|confirm|assign|discuss';
export const persianActions =
  'ارسال|بفرست|انجام|بررسی|آماده|تکمیل|ثبت|رزرو|تماس|تحویل|پیگیری|پرداخت|منتشر|تصحیح|بنویس';
