export {
  currencySymbol,
  formatPropertyNumber,
  formatPropertyValue,
  localTimeZone,
  type DateTimeValue,
  type PropertyFormat,
  type PropertyFormatField,
  type PropertyTexts,
  type PropertyValue,
} from './format.ts'
